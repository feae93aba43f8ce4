// Counts how often memory is asked for: a frame in which nothing starts or ends should not.
#include <atomic>
#include <cstdlib>
#include <new>

std::atomic<size_t> allocations = 0;

void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
