#pragma once

#include <string>
#include <string_view>

#include "core/disk_files.h"

// The files that came with the game, with a small content that has all three chapters.
class CampaignFiles : public DiskFiles {
 public:
  CampaignFiles() : DiskFiles("build/sanitized/resources") {}

  FileText read(const std::string& path) const override {
    const FileText own = campaign_.read(below(path));
    return own.ok() ? own : DiskFiles::read(path);
  }
  bool exists(const std::string& path) const override {
    return campaign_.exists(below(path)) || DiskFiles::exists(path);
  }

 private:
  static std::string below(const std::string& path) {
    constexpr std::string_view kContent = "content/";
    return path.starts_with(kContent) ? path.substr(kContent.size()) : "none";
  }

  DiskFiles campaign_{"tests/fixtures/campaign"};
};
