// Archives for tests, also such as no good tool writes.
#pragma once
#include <sys/stat.h>
#include <zip.h>

#include <string>
#include <utility>
#include <vector>

#include "platform/core/files.h"

// The files are given by name and content. A name that ends with a slash is a folder. If the kind is S_IFLNK, all files
// are links, and their contents say where they lead.
inline void writeArchive(const std::string& path, const std::vector<std::pair<std::string, std::string>>& files,
                         uint32_t kind = S_IFREG) {
  zip_t* zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  for (const auto& [name, content] : files) {
    zip_source_t* source = zip_source_buffer(zip, content.data(), content.size(), 0);
    const zip_int64_t index = zip_file_add(zip, name.c_str(), source, 0);
    zip_file_set_external_attributes(zip, uint64_t(index), 0, ZIP_OPSYS_UNIX, kind << 16);
  }
  zip_close(zip);
}

// Replaces every `from` in a file by `to`, which has the same length.
inline void replaceInFile(const std::string& path, const std::string& from, const std::string& to) {
  std::string bytes = Files::readFile(path);
  for (size_t at = bytes.find(from); at != bytes.npos; at = bytes.find(from, at + to.size()))
    bytes.replace(at, to.size(), to);
  Files::writeFile(path, bytes);
}
