#pragma once

#include <optional>
#include <string>

// Brings a path within a folder into its one plain form: "a//b/../c/" becomes "a/c", the folder
// itself "". A path that leads out of the folder gives nothing.
std::optional<std::string> plain_path(const std::string& path);
