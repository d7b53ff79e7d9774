/*
 * Decodes on a detached thread that shares Work with the decoder, so either may end first; a file
 * that can't be decoded leaves ready false.
 */
#include <atomic>
#include <thread>

#include "engine/draw/image_decoder.h"
#include "engine/draw/picture.h"
#include "engine/draw/texture.h"

struct ImageDecoder::Work {
  Pixels pixels;
  std::atomic<bool> ready = false;  // from then on the thread leaves the pixels alone
};

ImageDecoder::ImageDecoder(const std::shared_ptr<const std::string>& file)
    : work_(std::make_shared<Work>()) {
  std::thread([work = work_, file] {
    std::optional<Pixels> pixels = Pixels::decode(*file);
    if (!pixels) return;
    pixels->premultiply();
    work->pixels = *std::move(pixels);
    // Set last, so whoever sees true also sees the finished pixels; upload relies on that.
    work->ready = true;
  }).detach();
}

ImageDecoder::~ImageDecoder() = default;

bool ImageDecoder::ready() const {
  return work_->ready;
}

void ImageDecoder::upload() const {
  Texture::upload(work_->pixels);
}
