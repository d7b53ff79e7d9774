#pragma once

#include <string>

#include "random.h"
#include "samples.h"

// What places and hands sound of.
namespace Things {

// A blow on something: "bell", "skin", "wood", "metal", "stone", "cup" or "water". It fades by 60
// decibels in so many seconds, its high tones sooner; a strong blow has more of them.
Signal struck(double hz, const std::string& like, double rings, double strength, Random& random);
// Rustling, hissing, rumbling: all frequencies of a range. It rises and then fades by 60 decibels.
Signal noise(const Range& hz, double rises, double fades, Random& random);
// The same without an end, louder and softer by a share of itself, as wind is.
Signal lasting_noise(const Range& hz, double seconds, double swell, const Range& swell_seconds,
                     Random& random);
// A whistle on its way from one pitch to another, as of birds.
Signal whistle(double from_hz, double to_hz, double seconds, double warble, Random& random);
// Somebody says something that one can't make out, or sings it on few vowels.
Signal voice(double hz, double seconds, bool sung, Random& random);

}  // namespace Things
