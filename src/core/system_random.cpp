#include "core/system_random.h"

#include <unistd.h>

#include <algorithm>

#include "core/log.h"

// Asks for the bytes in pieces, since one request gives 256 at most.
std::vector<uint8_t> SystemRandom::bytes(size_t count) {
  std::vector<uint8_t> result(count);
  for (size_t done = 0; done < count; done += 256) {
    if (getentropy(result.data() + done, std::min<size_t>(count - done, 256)) != 0) {
      Log::error("the machine gives no random bytes");
      return {};
    }
  }
  return result;
}
