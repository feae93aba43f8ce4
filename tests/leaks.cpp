// For runs under the address sanitizer. The drivers of screen and sound leak, and are unloaded before leaks are
// reported; nobody can tell theirs from ours then, so a program that has unloaded anything reports none.
#include <link.h>

extern "C" int __lsan_is_turned_off() {
  return dl_iterate_phdr([](dl_phdr_info* info, size_t, void*) { return int(info->dlpi_subs > 0); }, nullptr);
}
