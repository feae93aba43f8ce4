// While one of these lives, no file can be opened.
#pragma once

#include <sys/resource.h>

class NoDescriptors {
 public:
#ifdef __SANITIZE_ADDRESS__
  static constexpr bool possible = false;  // the sanitizers need descriptors of their own
#else
  static constexpr bool possible = true;
#endif

  NoDescriptors() {
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{0, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoDescriptors() { setrlimit(RLIMIT_NOFILE, &before); }

 private:
  rlimit before;
};
