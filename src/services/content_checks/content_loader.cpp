/*
 * Reads a bundle, has it validated and hands the normalized form to the database only when no
 * fault was found, so a refusal at either step comes before the database is touched.
 */
#include "services/content_checks/content_loader.h"

#include "core/host.h"
#include "services/content/content_files.h"
#include "services/content_checks/content_validator.h"

Value ContentLoader::load_from_root(ContentDB& content, const std::string& root) {
  const Value read = ContentFiles::read(*host().resources, root);
  return read.flag("ok") ? load_bundle(content, read["bundle"])
                         : ContentValidator::failed_with(read["errors"]);
}

Value ContentLoader::load_bundle(ContentDB& content, const Value& raw_bundle) {
  Value result = ContentValidator::validate_bundle(raw_bundle);
  if (!result.flag("ok")) return result;
  content.take(result["normalized_bundle"], result.text("content_hash"));
  // Erased only after the database has received it; the caller gets just the summary.
  result.erase("normalized_bundle");
  return result;
}
