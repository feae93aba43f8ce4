/*
 * Turns bytes fed in pieces into the five words of a SHA-1 digest. `add` counts the bits and hands
 * on the bytes, whole blocks straight from the caller's memory and the rest by way of `buffer`,
 * and each full 64 bytes are mixed into `words`. `finalize` pads the tail and must come before
 * `print_hex`, which writes the words as they stand.
 */
#include "platform/sha1.h"

#include <bit>

sha1& sha1::add(const void* data, uint32_t length) {
  if (!data) return *this;
  const auto* bytes = static_cast<const uint8_t*>(data);
  const uint8_t* const end = bytes + length;
  bits += uint64_t{length} * 8;
  while (bytes < end) {
    // The shortcut needs an empty buffer, or this block would overtake earlier bytes: with 10
    // waiting, the next 54 go through `append` first.
    if (buffered == 0 && end - bytes >= 64) {
      process_block(bytes);
      bytes += 64;
    } else {
      append(*bytes++);
    }
  }
  return *this;
}

void sha1::append(uint8_t byte) {
  buffer[buffered++] = byte;
  if (buffered < buffer.size()) return;
  process_block(buffer.data());
  buffered = 0;
}

void sha1::process_block(const uint8_t* block) {
  uint32_t schedule[80] = {};
  for (int i = 0; i < 64; ++i) schedule[i / 4] = schedule[i / 4] << 8 | block[i];
  for (int i = 16; i < 80; ++i) {
    schedule[i] = std::rotl(schedule[i - 3] ^ schedule[i - 8] ^ schedule[i - 14] ^ schedule[i - 16], 1);
  }

  constexpr uint32_t constants[] = {0x5a827999, 0x6ed9eba1, 0x8f1bbcdc, 0xca62c1d6};
  auto working = words;
  for (int i = 0; i < 80; ++i) {
    const auto [a, b, c, d, e] = working;
    const uint32_t choice = (b & c) | (~b & d), parity = b ^ c ^ d, majority = (b & c) | (b & d) | (c & d);
    const uint32_t mixes[] = {choice, parity, majority, parity};
    // `i / 20` picks the mix and constant of the round, so round 45 takes `majority` and the third
    // constant.
    working = {std::rotl(a, 5) + mixes[i / 20] + e + constants[i / 20] + schedule[i], a, std::rotl(b, 30), c, d};
  }
  for (std::size_t i = 0; i < words.size(); ++i) words[i] += working[i];
}

sha1& sha1::finalize() {
  // Padding bypasses `add`, so `bits` keeps the message's own length. With 60 bytes waiting, the
  // marker makes 61, the zeros complete that block, and 56 more start the next.
  append(0x80);
  while (buffered != 56) append(0);
  // The length goes highest byte first into places 56 to 63, and the last of these sets off the
  // final block.
  for (int shift = 56; shift >= 0; shift -= 8) append(uint8_t(bits >> shift));
  return *this;
}

const sha1& sha1::print_hex(char* text, bool terminate, const char* alphabet) const {
  for (const uint32_t word : words) {
    for (int shift = 28; shift >= 0; shift -= 4) *text++ = alphabet[word >> shift & 15];
  }
  if (terminate) *text = '\0';
  return *this;
}
