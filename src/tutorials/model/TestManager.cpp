/*
 * Finds scripted tests and starts them as tutorials. init keeps the table of tests, which
 * concatFilenamesToTestIds lists as "file:tutorial"; run takes those two parts, but doesn't look
 * them up in the table. It has loadFromAssets read the file from the cache and build a Tutorial,
 * which it gives to TutorialManager.
 */
#include "tutorials/model/TestManager.h"

#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "tutorials/model/TutorialManager.h"

namespace ZOL {

void TestManager::init(const ASObject& data) {
    if (const Value& tests = data.get("scriptedTests"); tests.isObject()) scriptedTestDefs = tests.as<ObjectRef>();
}

// Group and test names are left out: the example in the header gives "deck.jsn:open". Two entries
// for the same tutorial are listed twice.
std::vector<std::string> TestManager::concatFilenamesToTestIds() const {
    std::vector<std::string> ids;
    for (const auto& [group, tests] : *scriptedTestDefs) {
        if (!tests.isObject()) continue;
        for (const auto& [name, test] : *tests.object())
            if (test.isObject())
                ids.push_back(test.object()->get("filename").ToString() + ":" +
                              test.object()->get("tutorial_id").ToString());
    }
    return ids;
}

// Looks only in the cache and fetches nothing, so a file that isn't cached counts as missing.
std::optional<std::string> TestManager::readTestFile(const std::string& fileName) {
    const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", "tests/" + fileName);
    if (!ClientCore::FileCache::hasCachedFile(url)) return std::nullopt;
    const auto bytes = ClientCore::FileCache::getCachedFile(url);
    return bytes ? std::optional(std::string(textOf(*bytes))) : std::nullopt;
}

TutorialPtr TestManager::loadFromAssets(const std::string& fileName, const std::string& testId) {
    if (fileName.empty() || testId.empty()) return nullptr;
    const auto text = readTestFile(fileName);
    if (!text) {
        Log::WarnFormat("File by name tests/{0} does not exist.", fileName);
        return nullptr;
    }
    const Value file = Json::decode(*text);
    const Value definition = file.isObject() ? file.object()->get(testId) : Value();
    if (!definition.isObject()) {
        Log::WarnFormat("Tutorial file tests/{0} does not contain tutorial {1}.", fileName, testId);
        return nullptr;
    }
    const auto test = std::make_shared<Tutorial>();
    // The id is the key in the file, not a part of the definition. Tutorial::destroy tells the end
    // under it.
    test->id = testId;
    test->init(*definition.object());
    return test;
}

void TestManager::run(const std::string& fileName, const std::string& testId) const {
    TutorialPtr test;
    // An Error while the file is read or the tutorial is built leaves test null, so the start is
    // given up with a second line in the log.
    try {
        test = loadFromAssets(fileName, testId);
    } catch (const Error& error) {
        Log::Warn("tests/" + fileName + " can't be read: " + error.text());
    }
    if (test)
        TutorialManager::instance()->startCustomTutorial(test, false);
    else
        Log::WarnFormat("Failed to start test {0}:{1}.", fileName, testId);
}

} // namespace ZOL
