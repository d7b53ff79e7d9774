#pragma once

#include "samples.h"

// How loud people find a sound, in decibels below the loudest that can be stored (ITU-R BS.1770).
double loudness_of(const Signal& left, const Signal& right);
