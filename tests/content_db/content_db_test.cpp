/*
 * Checks how content is loaded, brought into a normal order, hashed and looked up. Bundles come
 * from the samples or from short JSON texts. They enter a ContentDB through ContentLoader, which
 * refuses faulty ones, or through load_unchecked, which takes small fragments that are no complete
 * bundle. The hash ties these tests together: it must stay when only the writing of the content
 * changes, differ when its meaning does, and decide whether an earlier draft still fits.
 */
#include "services/content/content_db.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/json.h"
#include "core/sha256.h"
#include "core/testing/test_host.h"
#include "services/content/content_files.h"
#include "services/content/testing/sample_bundle.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/content_validator.h"

namespace {

// The sample with one value changed.
template <class... Args>
Value changed(Args... args) {
  Value bundle = SampleBundle::chapter_1();
  // The last argument is the new value, and those before it are the way to it: names in objects,
  // indexes in arrays.
  bundle.set(args...);
  return bundle;
}

std::string hash_of(const Value& bundle) {
  return ContentValidator::validate_bundle(bundle).text("content_hash");
}

// The same document with all members of its objects in the opposite order.
Value turned_round(const Value& value) {
  // Numbers, texts and null have no members to turn and end the recursion.
  if (!value.is_object() && !value.is_array()) return value;
  Value turned = value.is_array() ? Value::array() : Object{};
  // Elements of arrays keep their order, because that can carry meaning. Only the names of objects
  // are walked backwards below.
  for (const Value& element : value) turned.push(turned_round(element));
  const std::vector<std::string> names = value.names();
  for (auto name = names.rbegin(); name != names.rend(); ++name) {
    turned.set(*name, turned_round(value[*name]));
  }
  return turned;
}

TEST(ContentDB, HashesWhatTheContentMeans) {
  const Value bundle = SampleBundle::chapter_1();
  const std::string hash = hash_of(bundle);
  // Two missing hashes would be equal as well, so the length of a SHA-256 in hex shows first that
  // there is one.
  EXPECT_EQ(hash.size(), 64u);
  EXPECT_EQ(hash_of(turned_round(bundle)), hash);

  Value same = bundle;
  Value rooms = bundle["catalogs"]["rooms"]["definitions"];
  Value turned = Value::array();
  // The index runs from size to 1 and is lowered by one on use, since an unsigned index counted
  // down to 0 would wrap round and never end the loop.
  for (size_t i = rooms.size(); i > 0; --i) turned.push(rooms[i - 1]);
  same.set("catalogs", "rooms", "definitions", turned);
  // The weight is given as a floating point number here, which must hash like the whole number.
  same.set("catalogs", "artifacts", "definitions", 0, "selection_weight", 10.0);
  EXPECT_EQ(hash_of(same), hash);

  // Tags are a set, so their order must not count. One of the two is the beginning of the other,
  // where a careless comparison could go wrong.
  const auto with_tags = [](const char* first, const char* second) {
    return hash_of(
        changed("catalogs", "units", "definitions", 0, "tags", Value::array({first, second})));
  };
  EXPECT_EQ(with_tags("goblin", "goblin_raider"), with_tags("goblin_raider", "goblin"));

  // The order of choices has a meaning, so swapping two of them must give another hash.
  Value other = bundle;
  const Value choices = bundle["catalogs"]["events"]["definitions"][0]["choices"];
  other.set("catalogs", "events", "definitions", 0, "choices",
            Value::array({choices[1], choices[0]}));
  EXPECT_NE(hash_of(other), hash);
  // The swapped bundle must still be accepted. An empty hash would differ from the first one too
  // and prove nothing.
  EXPECT_EQ(hash_of(other).size(), 64u);
}

TEST(ContentDB, SortsSetsByWhatTheirMembersAre) {
  // Loads a manifest with a single member and reads it back, so that the member's name alone
  // decides whether and how its list is sorted.
  const auto sorted = [](const char* name, const char* members) {
    ContentDB content;
    content.load_unchecked(Object{{"manifest", Object{{name, Json::parse(members).value}}}});
    return Json::write(content.get_manifest()[name]);
  };
  // Objects go by their ids and null comes last. Equal members are both kept. A text stands behind
  // longer ones that continue it with an underscore, so room_x follows room_x_y.
  EXPECT_EQ(sorted("tags", R"(["room_x","room_x_y",3,-20,null,{"id":"b"},{"id":"a"},"room_x"])"),
            R"([{"id":"a"},{"id":"b"},-20,3,"room_x_y","room_x","room_x",null])");
  // Definitions go by plain id instead, where the shorter of two such ids comes first.
  EXPECT_EQ(sorted("definitions", R"([{"id":"room_x_y"},{"id":"room_x"}])"),
            R"([{"id":"room_x"},{"id":"room_x_y"}])");
  // The same rule as for room_x puts "ab" before "a", yet "a" stays ahead of "a|b" and "a}".
  // Letters beyond ASCII follow after these.
  EXPECT_EQ(sorted("tags", R"(["a}","a","a|b","é","ab"])"), R"(["ab","a","a|b","a}","é"])");
  // The lists within this object are the sets here, one for each depth.
  EXPECT_EQ(sorted("room_pools_by_depth", R"({"1":["b","a"]})"), R"({"1":["a","b"]})");
  EXPECT_EQ(sorted("choices", R"(["b","a"])"), R"(["b","a"])");
}

TEST(ContentDB, KeepsWhatItHasWhenALoadFails) {
  ContentDB content;
  EXPECT_FALSE(content.is_loaded());
  // Before a load, a search gives an empty object and not an error, while the effect types are
  // known without any content.
  EXPECT_EQ(content.get_definition("maps", "map_ch1_camp"), Object{});
  EXPECT_EQ(content.get_known_effect_types().size(), 6u);

  const Value result = ContentLoader::load_bundle(content, SampleBundle::chapter_1());
  // Compared as a list, so the order of the members counts as well as their names.
  EXPECT_EQ(result.names(),
            (std::vector<std::string>{"ok", "status", "errors", "content_schema_version",
                                      "content_version", "content_hash", "definition_count"}));
  EXPECT_EQ(result.text("status"), "PASS");
  const std::string hash = content.get_content_hash();
  // The hash can be worked out again from the outside: export the bundle, write it as canonical
  // JSON and take the SHA-256 of that text.
  EXPECT_EQ(hash, Sha256::hex(ContentDB::canonical_json(content.export_bundle()).text("text")));

  // The same database is used again, so that a refused load has something to destroy. Its result
  // carries an empty hash and no definitions, but these describe the refused bundle and not what
  // the database holds.
  const Value refused =
      ContentLoader::load_bundle(content, changed("balance", "schema_version", 3));
  EXPECT_EQ(
      Json::write(refused),
      R"({"ok":false,"status":"FAIL","errors":[{"code":"unsupported_schema_version",)"
      R"("path":"balance.schema_version","message":"Balance schema version is unsupported."}],)"
      R"("content_schema_version":2,"content_version":"","content_hash":"",)"
      R"("definition_count":0})");
  EXPECT_EQ(content.get_content_hash(), hash);
  EXPECT_EQ(content.get_definition("map_ch1_camp").text("id"), "map_ch1_camp");
}

TEST(ContentDB, AnswersByIdAndCategory) {
  ContentDB content;
  ASSERT_TRUE(ContentLoader::load_bundle(content, SampleBundle::all_chapters()).flag("ok"));
  // The value is changed below to show that the caller has its own copy and cannot alter the
  // database through it.
  Value unit = content.get_definition("units", "unit_ch1_goblin");
  EXPECT_EQ(unit, content.get_definition("unit_ch1_goblin"));
  unit.set("tags", 0, "changed");
  EXPECT_EQ(content.get_definition("unit_ch1_goblin")["tags"][0], "goblin");
  // A category is not an id, and an id is found only under its own category. Both mistakes give an
  // empty object.
  EXPECT_EQ(content.get_definition("units"), Object{});
  EXPECT_EQ(content.get_definition("maps", "unit_ch1_goblin"), Object{});

  const Value services = content.get_definitions("services");
  EXPECT_TRUE(std::is_sorted(services.begin(), services.end(), [](const Value& a, const Value& b) {
    return a.text("id") < b.text("id");
  }));
  EXPECT_EQ(services.size(), 3u);
  EXPECT_EQ(content.get_definitions("quests"), Value::array());
  EXPECT_EQ(content.get_text("text_name"), "名");
  // One text asks for a locale without it and the other for an unknown id. Joined together, they
  // are empty only if both are.
  EXPECT_EQ(content.get_text("text_name", "en") + content.get_text("text_lost"), "");
  EXPECT_EQ(content.get_balance()["fixed_point"]["basis_point_scale"], 10000);
  EXPECT_EQ(content.get_manifest()["scope"]["available_through_day"], 21);

  EXPECT_EQ(content.get_chapter_dialogue_node("chapter_2", "greeting").text("speaker"), "守卫");
  EXPECT_EQ(content.get_chapter_dialogue_nodes("chapter_2").size(), 1u);
  EXPECT_EQ(content.get_chapter_dialogue_node("chapter_1", "greeting"), Object{});
  EXPECT_EQ(content.get_chapter_dialogue_events("chapter_2")[0].text("id"), "arrival");
  EXPECT_EQ(content.get_chapter_objects("chapter_9"), Value::array());
}

TEST(ContentDB, ListsPartnerProfilesOfAllSources) {
  const auto profiles = [](std::initializer_list<const char*> ids) {
    Value list = Value::array();
    for (const char* id : ids) list.push(Object{{"id", id}});
    return Object{{"partner_profiles", list}};
  };
  // Written with service_b first, but definitions are sorted by id when loaded, so the scout of
  // service_a leads. A service without a profile adds nothing.
  ContentDB content;
  content.load_unchecked(Json::parse(R"({"catalogs": {"services": {"definitions": [
    {"id": "service_b", "partner_profile": {"id": "guard"}},
    {"id": "service_a", "partner_profile": {"id": "scout"}}, {"id": "service_c"}]}}})")
                             .value);
  EXPECT_EQ(Json::write(content.get_partner_profiles()), R"([{"id":"scout"},{"id":"guard"}])");
  // The exported bundle keeps the services, so all three sources are present in the second load.
  Value bundle = content.export_bundle();
  bundle.set("chapter_dialogues", "chapter_2", profiles({"guard", "guard"}));
  bundle.set("chapter_dialogues", "chapter_3", profiles({"scout", "mage", "mage"}));
  content.load_unchecked(bundle);
  // The two guards of chapter_2 come first, then scout and guard from the services, without regard
  // to repeats. Of chapter_3 only mage is added, and once, since scout is already listed.
  EXPECT_EQ(Json::write(content.get_partner_profiles()),
            R"([{"id":"guard"},{"id":"guard"},{"id":"scout"},{"id":"guard"},{"id":"mage"}])");
}

TEST(ContentDB, TellsWhichFilesCannotBeRead) {
  // The loader below is given only a root path and reads what is written to these resources, so
  // the host has to live as long as the test.
  TestHost world;
  const Value bundle = SampleBundle::all_chapters();
  // Replaces one file, or removes it if the text is null, and gives the errors of a fresh load,
  // one on each line. Afterwards the old text is put back, so that the cases do not affect each
  // other.
  const auto errors = [&](const std::string& path, const char* text) {
    const FileText before = world.resources.read(path);
    if (text)
      world.resources.write(path, text);
    else
      world.resources.remove(path);
    ContentDB content;
    std::string told;
    for (const Value& error : ContentLoader::load_from_root(content, "content/")["errors"]) {
      told += error.text("code") + " " + error.text("path") + " " + error.text("message") + "\n";
    }
    if (before.ok()) world.resources.write(path, before.text);
    return told;
  };
  // This has to come before the samples are written, while there is no manifest at all.
  EXPECT_EQ(errors("content/manifest.json", nullptr),
            "json_load_error manifest Cannot open 'content/manifest.json' (error 2).\n");
  SampleBundle::write(bundle, world.resources);
  // A file that the manifest does not name is not looked at.
  EXPECT_EQ(errors("content/other.json", "{}"), "");
  EXPECT_EQ(errors("content/catalogs/maps.json", "[]"),
            "json_load_error catalogs.maps JSON root in 'content/catalogs/maps.json' must be an "
            "object.\n");
  EXPECT_EQ(errors("content/dialogues/chapter_2.json", "{\n\"a\" 1}"),
            "json_load_error chapter_dialogues.chapter_2 Invalid JSON in "
            "'content/dialogues/chapter_2.json' at line 2: expected ':'\n");
  // When the catalog map itself is of the wrong kind, the check stops there, and the wrong balance
  // is not told.
  EXPECT_EQ(errors("content/manifest.json", R"({"catalogs": [], "balance": 1})"),
            "invalid_structure manifest.catalogs Catalog map must be an object.\n");

  // Five separate mistakes, to show that they are told together, ordered by code and then by path.
  Value manifest = bundle["manifest"];
  manifest.set("catalogs", "maps", 5);
  manifest.erase("catalogs", "rooms");
  manifest.set("texts", "en", "");
  manifest.erase("balance");
  manifest.set("chapter_dialogues", "chapter_2", "");
  EXPECT_EQ(
      errors("content/manifest.json", Json::write(manifest).c_str()),
      "invalid_structure manifest.balance Balance path must be a non-empty string.\n"
      "invalid_structure manifest.catalogs.maps Catalog path must be a non-empty string.\n"
      "invalid_structure manifest.chapter_dialogues.chapter_2 Chapter dialogue path must be a "
      "non-empty string.\n"
      "invalid_structure manifest.texts.en Text path must be a non-empty string.\n"
      "missing_category manifest.catalogs.rooms Required category is missing.\n");
  manifest = bundle["manifest"];
  manifest.set("texts", Value::array());
  // A member that is null counts as a wrong value and not as one left out.
  manifest.set("chapter_dialogues", nullptr);
  EXPECT_EQ(errors("content/manifest.json", Json::write(manifest).c_str()),
            "invalid_structure manifest.chapter_dialogues Chapter dialogue map must be an object.\n"
            "invalid_structure manifest.texts Text map must be an object.\n");
  const std::string told = errors("content/manifest.json", R"({"balance": "balance.json"})");
  // Each error adds one line break, so this counts the errors.
  EXPECT_EQ(std::count(told.begin(), told.end(), '\n'), 11) << told;
}

TEST(ContentDB, TakesDraftsFromBeforeTheSettlementMealRaisedAttributes) {
  Value bundle = Json::parse(R"({"manifest": {"content_version": "2"}, "catalogs": {"services":
    {"definitions": [{"id": "service_ch1_settlement_healing", "gold_cost": 35},
                     {"id": "service_ch1_settlement_meal", "gold_cost": 15, "prince_heal_bp": 1200}]}}})")
                     .value;
  ContentDB content;
  EXPECT_FALSE(content.is_starting_draft_compatible(""));
  content.load_unchecked(bundle);
  const std::string earlier = content.get_content_hash();
  // Loads the bundle again after the change, because the database compares with what it loaded
  // last.
  const auto set = [&](int service, const char* field, const Value& value) {
    bundle.set("catalogs", "services", "definitions", service, field, value);
    content.load_unchecked(bundle);
  };
  set(0, "gold_cost", 10);
  set(1, "prince_heal_bp", 0);
  set(1, "attribute_gain", 1);
  // Three of the four changes are in, but the pool of attributes is still missing, so the earlier
  // hash does not fit yet.
  EXPECT_FALSE(content.is_starting_draft_compatible(earlier));
  set(1, "random_attribute_pool",
      Value::array({"might", "dexterity", "constitution", "willpower"}));
  EXPECT_TRUE(content.is_starting_draft_compatible(earlier));
  EXPECT_TRUE(content.is_starting_draft_compatible(content.get_content_hash()));
  // An empty hash never fits, whether or not there is content.
  EXPECT_FALSE(content.is_starting_draft_compatible(""));
  set(1, "gold_cost", 16);
  // The price of the meal is not among the accepted differences: 16 instead of 15 is enough to
  // refuse the draft.
  EXPECT_FALSE(content.is_starting_draft_compatible(earlier));
}

}  // namespace
