#pragma once

// The limits of numbers, without a macro of the browser's C library whose name the game needs
// itself.

#include_next <limits.h>
#undef PAGE_SIZE
