# One library a folder. Every .cpp below the folder belongs to it, so adding a file needs no change here.
# Files are compiled one by one: of several at once, a call may silently mean a function of that name in its neighbour.
# layer(NAME FOLDER [EXCEPT sub...] [USES libraries...] [PRECOMPILES headers... | AS layer])
# PRECOMPILES names what most files of the layer include and what seldom changes: a change compiles the layer anew. AS
# takes another layer's.
function(layer name folder)
  cmake_parse_arguments(L "" "AS" "EXCEPT;USES;HIDES;PRECOMPILES" ${ARGN})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
  foreach(sub ${L_EXCEPT})
    list(FILTER files EXCLUDE REGEX "/${folder}/${sub}")
  endforeach()
  add_library(${name} STATIC ${files})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${L_USES} PRIVATE ${L_HIDES})
  if(L_PRECOMPILES)
    target_precompile_headers(${name} PRIVATE ${STD_HEADERS} ${L_PRECOMPILES})
  elseif(L_AS)
    target_precompile_headers(${name} REUSE_FROM ${L_AS})
  else()
    target_precompile_headers(${name} REUSE_FROM std_headers)
  endif()
endfunction()
