// Scripted tests: tutorials in files "tests/..." of the content server, which drive the game for its makers.
#pragma once

#include "client/VexoSingleton.h"
#include "tutorials/model/Tutorial.h"

#include <string>
#include <vector>

namespace ZOL {

class TestManager : public ClientCore::VexoSingleton<TestManager> {
public:
    // Takes "scriptedTests" out of it, if it is there: {group: {name: {"filename": "deck.jsn", "tutorial_id": "open"}}}
    void init(const ASObject& data);

    // Each as "file:tutorial".
    std::vector<std::string> concatFilenamesToTestIds() const;
    // Beside whatever else runs. What hinders it stands in the log.
    void run(const std::string& fileName, const std::string& testId) const;

private:
    static TutorialPtr loadFromAssets(const std::string& fileName, const std::string& testId);
    static std::optional<std::string> readTestFile(const std::string& fileName);

    ObjectRef scriptedTestDefs = ASObject::make();
};

} // namespace ZOL
