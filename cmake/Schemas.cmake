# The message types of the server: every .proto file of a folder becomes a descriptor file of the same name, which
# the client reads while running.
# schemas(TARGET FOLDER OUTPUT_FOLDER)
function(schemas target folder output)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.proto)
  file(MAKE_DIRECTORY ${output})
  foreach(source ${sources})
    get_filename_component(name ${source} NAME_WE)
    add_custom_command(OUTPUT ${output}/${name}.pb DEPENDS ${sources}
      COMMAND protoc --proto_path=${CMAKE_CURRENT_SOURCE_DIR}/${folder} --descriptor_set_out=${output}/${name}.pb ${source}
      COMMENT "Schema ${name}" VERBATIM)
    list(APPEND results ${output}/${name}.pb)
  endforeach()
  add_custom_target(${target} ALL DEPENDS ${results})
endfunction()
