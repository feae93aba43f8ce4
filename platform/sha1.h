// The SHA-1 digest of bytes that are fed in pieces: `sha1().add(data, length).finalize().print_hex(text)`.
#pragma once

#include <array>
#include <cstdint>

class sha1 {
 public:
  sha1& add(const void* data, uint32_t length);
  void process_block(const uint8_t* block);  // 64 bytes
  sha1& finalize();                          // once
  // Writes 40 characters, and a terminating zero when asked.
  const sha1& print_hex(char* text, bool terminate = true, const char* alphabet = "0123456789abcdef") const;

 private:
  void append(uint8_t byte);

  std::array<uint32_t, 5> words = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
  std::array<uint8_t, 64> buffer{};
  uint32_t buffered = 0;
  uint64_t bits = 0;
};
