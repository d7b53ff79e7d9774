// The decoders for pictures and sounds whose whole code stands in their headers.
#define STB_IMAGE_IMPLEMENTATION
#include <stb_image.h>
#include <stb_vorbis.h>
#define DR_MP3_IMPLEMENTATION
#include <dr_mp3.h>
