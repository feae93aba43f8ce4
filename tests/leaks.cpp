// For runs under the address sanitizer. The drivers of screen and sound leak, and are unloaded before leaks are
// reported; nobody can tell theirs from ours then, so a program that has unloaded anything reports none. Nor does one
// with a Java machine, whose threads crash the search.
#include <link.h>

#include <cstring>

extern "C" int __lsan_is_turned_off() {
  const auto spoilsTheSearch = [](dl_phdr_info* library, size_t, void*) {
    return int(library->dlpi_subs > 0 || std::strstr(library->dlpi_name, "libjvm"));
  };
  return dl_iterate_phdr(spoilsTheSearch, nullptr);
}

// The sanitizer guesses the extent of a driver's thread-local memory from its address, and crashes when it is wrong.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
