/*
 * Lets the browser decode image files on its own time. The constructor starts the decoding and
 * keeps the number of an entry in Module.images, where the bitmap appears later. upload() has to
 * wait until ready() is true, and fills the texture that is bound then. A file that can't be
 * decoded never gets ready.
 */
#include <emscripten.h>

#include "engine/draw/image_decoder.h"

// clang-format off

// Begins to decode a file and gives the image's number.
EM_JS(int, image_begin, (const char* file, size_t size), {
  const images = Module.images = Module.images || [];
  const image = {bitmap: null, ended: false};
  const content = new Blob([HEAPU8.slice(file, file + size)]);
  const options = {premultiplyAlpha: "premultiply", colorSpaceConversion: "none"};
  createImageBitmap(content, options).then((bitmap) => {
    if (image.ended) {
      // The decoder ended before its bitmap came, so image_end() had nothing to close yet.
      bitmap.close();
    } else {
      image.bitmap = bitmap;
    }
  }, () => {});
  return images.push(image) - 1;
});

EM_JS(int, image_is_ready, (int number), { return Module.images[number].bitmap ? 1 : 0; });

EM_JS(void, image_upload, (int number), {
  GLctx.texImage2D(GLctx.TEXTURE_2D, 0, GLctx.RGBA8, GLctx.RGBA, GLctx.UNSIGNED_BYTE,
                   Module.images[number].bitmap);
});

// Leaves a hole in the array, so that the other images keep their numbers.
EM_JS(void, image_end, (int number), {
  const image = Module.images[number];
  image.ended = true;
  if (image.bitmap) image.bitmap.close();
  delete Module.images[number];
});

// clang-format on

struct ImageDecoder::Work {
  int number;
};

ImageDecoder::ImageDecoder(const std::shared_ptr<const std::string>& file)
    : work_(new Work{image_begin(file->data(), file->size())}) {}

ImageDecoder::~ImageDecoder() {
  image_end(work_->number);
}

bool ImageDecoder::ready() const {
  return image_is_ready(work_->number);
}

void ImageDecoder::upload() const {
  image_upload(work_->number);
}
