#include "check_content/lint/content_lint.h"
#include "check_content/published_ids.h"
#include "core/text_format.h"
#include "services/content/content_errors.h"

namespace {

constexpr char kRenamed[] =
    "This was published, so players' runs may hold it: it has to stay in %s. What nobody should "
    "find any more leaves its places and gets \"coverage\": \"extension\".";

}  // namespace

void ContentLint::find_renamed_ids(const ContentDB& content, Value& errors) {
  for (const auto& [category, ids] : PublishedIds::read().members()) {
    for (const Value& id : ids) {
      if (!content.get_definition(category, id.to_text()).empty()) continue;
      errors.push(ContentErrors::_make_error("renamed_id", id.to_text(),
                                             TextFormat::fill(kRenamed, {category})));
    }
  }
}
