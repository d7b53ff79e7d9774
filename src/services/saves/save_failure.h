#pragma once

#include <string>

#include "core/file_error.h"
#include "core/value.h"

// Why a save or a load did not work: the step that failed, and the file system's word for it.
Value save_failure(const std::string& step, const std::string& error,
                   FileError code = FileError::kFailed);
