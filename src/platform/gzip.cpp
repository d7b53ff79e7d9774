#include "platform/gzip.h"

#include <zlib.h>

#include <algorithm>

namespace {

constexpr int kWithHeader = 15 + 16;  // the largest window, in gzip's own wrapping

// Bytes in the way that the library takes them.
Bytef* bytes_of(std::string_view bytes) {
  return reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
}

}  // namespace

// Compresses in one go.
std::string Gzip::compress(std::string_view bytes) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kWithHeader, 8,
                   Z_DEFAULT_STRATEGY) != Z_OK) {
    return "";
  }
  std::string result(deflateBound(&stream, static_cast<uLong>(bytes.size())), '\0');
  stream.next_in = bytes_of(bytes);
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = bytes_of(result);
  stream.avail_out = static_cast<uInt>(result.size());
  const bool done = deflate(&stream, Z_FINISH) == Z_STREAM_END;
  result.resize(done ? stream.total_out : 0);
  deflateEnd(&stream);
  return result;
}

// Makes room as it is needed, so that a small text cannot claim much of it.
std::string Gzip::inflate(std::string_view compressed, size_t most_bytes) {
  z_stream stream{};
  if (inflateInit2(&stream, kWithHeader) != Z_OK) return "";
  stream.next_in = bytes_of(compressed);
  stream.avail_in = static_cast<uInt>(compressed.size());
  std::string result;
  int state = Z_OK;
  while (state == Z_OK && result.size() <= most_bytes) {
    const size_t before = result.size();
    result.resize(std::min(most_bytes + 1, std::max<size_t>(65536, 2 * before)));
    stream.next_out = bytes_of(result) + before;
    stream.avail_out = static_cast<uInt>(result.size() - before);
    state = ::inflate(&stream, Z_NO_FLUSH);
    result.resize(result.size() - stream.avail_out);
  }
  inflateEnd(&stream);
  return state == Z_STREAM_END && result.size() <= most_bytes ? result : "";
}
