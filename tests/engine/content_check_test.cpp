/*
 * Checks the faults that check_content finds in bundles before anything is loaded. Each case puts
 * a few fields into a Pointer in the bundle "own", beside two fixed bundles, and compares the
 * texts of the faults in order. They are returned to the caller, so the log must stay empty.
 */
#include "engine/content/content_check.h"

#include "tests/engine/content_fixture.h"

namespace engine {
namespace {

using testing::ElementsAreArray;

TEST_F(ContentTest, IsCheckedAsItWillBeRead) {
    // The keys are paths. References use the name from bundle.json, so the bundle at "other" is
    // called "b".
    const std::map<std::string, tools::BundleFiles> others{
        {"other",
         {{"bundle.json", R"({"name": "b"})"},
          {"card.record.json", R"({"class": "Card"})"},
          {"tree.object.json", R"({"components": [{"class": "Pointer"}]})"}}},
        {"unreadable", {{"bundle.json", "{}"}}}};
    // In the third case "x" is the object itself and component 1 the Pointer that refers. Where a
    // name exists elsewhere or as another kind, the fault says so. The last case has three faults
    // in one component, and they come in the order in which Pointer describes its fields, not as
    // the JSON has them, with the unknown member last.
    const struct {
        std::string fields;
        std::vector<std::string> faults;
    } cases[] = {
        {R"("card": {"asset": "card", "bundle": "b"}, "other": {"asset": "tree", "bundle": "b"})",
         {}},
        {R"("card": {"asset": "anything", "bundle": "unreadable"}, "object": null)", {}},
        {R"("object": {"object": "x"}, "other": {"object": "x", "component": 1})", {}},
        {R"("card": {"asset": "tree", "bundle": "b"})",
         {R"(no Card "tree" in "b"; "tree.object.json" is none)"}},
        {R"("other": {"asset": "card", "bundle": "b"})",
         {R"(no Pointer "card" in "b"; "card.record.json" is none)"}},
        {R"("card": {"asset": "card"})", {R"(no Card "card"; "b" has one)"}},
        {R"("card": "card")", {R"(expected a Card as {"asset": "NAME"}, not "card")"}},
        {R"("object": {"object": "y1"}, "number": [], "numbr": 1)",
         {R"("top": Pointer.number: expected a whole number)",
          R"("top": Pointer.object: no object of id "y1"; there is "x1")",
          R"("top": Pointer has no stored field "numbr"; there is "number")"}},
    };
    for (const auto& [fields, expected] : cases) {
        // Built anew for each case, because the check takes the bundles over.
        std::map<std::string, BundleFile> bundles;
        for (const auto& [path, files] : others) {
            bundles[path] = read_bundle(tools::pack_bundle(files), path);
        }
        // The fields go straight into the JSON text after "class", so a case must be a list of
        // members without outer braces. The child "x1" is there to be suggested for "y1".
        bundles["own"] = read_bundle(tools::pack_bundle(
            {{"top.object.json",
              R"({"name": "top", "id": "x", "components": [{"class": "Pointer", )" + fields +
                  R"(}], "children": [{"id": "x1"}]})"}}));
        std::vector<std::string> told;
        for (const ContentFault& fault : check_content(std::move(bundles))) {
            EXPECT_EQ(fault.bundle + "/" + fault.file, "own/top.object.json");
            told.push_back(fault.what);
        }
        EXPECT_THAT(told, ElementsAreArray(expected)) << fields;
    }
    EXPECT_THAT(log(), testing::IsEmpty());
}

}  // namespace
}  // namespace engine
