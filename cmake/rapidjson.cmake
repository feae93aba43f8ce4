# RapidJSON 1.1.0 has an assignment to a constant in a member that nobody calls. Clang refuses it all the same, so it is
# given a copy of the headers without that member.
find_path(RAPIDJSON_HEADERS rapidjson/document.h REQUIRED)
if(CMAKE_CXX_COMPILER_ID MATCHES Clang)
  set(mended ${CMAKE_BINARY_DIR}/mended)
  file(COPY ${RAPIDJSON_HEADERS}/rapidjson DESTINATION ${mended} PATTERN document.h EXCLUDE)
  file(READ ${RAPIDJSON_HEADERS}/rapidjson/document.h document)
  string(REPLACE "{ s = rhs.s; length = rhs.length; }" "= delete;" document "${document}")
  file(WRITE ${mended}/document.h "${document}")
  file(COPY_FILE ${mended}/document.h ${mended}/rapidjson/document.h ONLY_IF_DIFFERENT)
  include_directories(BEFORE SYSTEM ${mended})
endif()
