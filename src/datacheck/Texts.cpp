#include "core/Json.h"
#include "datacheck/Areas.h"
#include "datacheck/Names.h"
#include "datacheck/Tests.h"

namespace datacheck {

namespace {

// What code fills in: "{value}/{total}" has "value" and "total". Not what chooses among words, "{cd:{value},==,1,...}":
// each language has its own plurals.
std::set<std::string> placeholdersOf(std::string_view text) {
    std::set<std::string> names;
    for (std::size_t open = 0; (open = text.find('{', open)) != text.npos; ++open)
        if (const std::size_t end = text.find_first_of("{}", open + 1); end == text.npos || text[end] == '}')
            names.emplace(text.substr(open, end - open + 1));
    return names;
}

// What a movie shows by itself. All movies together are large, so each is read once as long as it stays as it is.
const NameSet& textsIn(const std::string& movie) {
    static std::map<std::string, NameSet> known;
    const auto [texts, isNew] = known.try_emplace(movie);
    if (isNew)
        DataCheck::eachObject(Json::decode(movie), [&](const ObjectRef& item, const std::string&) {
            if (const Value& key = item->get("key"); key.isText()) texts->second.emplace(key.text());
        });
    return texts->second;
}

} // namespace

// Every language has all texts of the first one, with the same placeholders.
void checkTexts(DataCheck& data) {
    const ObjectRef english = data.file("locale/en.jsn");
    if (!english) return;
    const auto askedFor = *namesInSources("text in code");
    for (const std::string& asked : askedFor)
        if (!english->hasOwnProperty(asked)) data.fault("locale/en.jsn", asked, "is missing, and the code asks for it");
    for (const std::string& movie : data.movies())
        for (const std::string& shown : textsIn(data.packaged("resources/" + movie)))
            if (!english->hasOwnProperty(shown))
                data.fault("locale/en.jsn", shown, "is missing, and " + movie + " shows it");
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
