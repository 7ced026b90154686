#include "datacheck/Areas.h"
#include "datacheck/Names.h"
#include "datacheck/Tests.h"

namespace datacheck {

namespace {

// What code fills in: "{value}/{total}" has "value" and "total".
std::set<std::string> placeholdersOf(std::string_view text) {
    std::set<std::string> names;
    for (std::size_t open = 0; (open = text.find('{', open)) != text.npos; ++open)
        names.emplace(text.substr(open, text.find('}', open) - open + 1));
    return names;
}

} // namespace

// Every language has all texts of the first one, with the same placeholders.
void checkTexts(DataCheck& data) {
    const ObjectRef english = data.file("locale/en.jsn");
    if (!english) return;
    const auto askedFor = *namesInSources("text in code");
    for (const std::string& asked : askedFor)
        if (!english->hasOwnProperty(asked)) data.fault("locale/en.jsn", asked, "is missing, and the code asks for it");
    for (const std::string& file : data.filesIn("locale")) {
        const ObjectRef texts = data.file(file);
        if (!texts) continue;
        for (const auto& [key, text] : *english) {
            const Value& translated = texts->get(key);
            if (!text.isText() || !translated.isText())
                data.fault(file, std::string(key), "is missing");
            else if (placeholdersOf(translated.text()) != placeholdersOf(text.text()))
                data.fault(file, std::string(key), "has other placeholders than in locale/en.jsn");
        }
        for (const auto& [key, text] : *texts)
            if (!english->hasOwnProperty(key)) data.fault(file, std::string(key), "is missing in locale/en.jsn");
    }
}

} // namespace datacheck
