#include "tutorials/model/TutorialManager.h"

#include "client/DebugOptions.h"
#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "tutorials/model/NarrativeDefs.h"

#include <algorithm>

namespace ZOL {

// ---- definitions

namespace {

// A file of the content server that has been loaded. Null without one.
ObjectRef loadedFile(const std::string& id) {
    const LoadProxy* content = LoadProxy::instance();
    if (!content || !content->getToc("kUrlCDN")) return nullptr;
    const std::string url = content->makeUrl("kUrlCDN", "narrative/" + id);
    if (!ClientCore::FileCache::hasCachedFile(url, content->getVerifyHash("kUrlCDN", "narrative/" + id)))
        return nullptr;
    const auto bytes = ClientCore::FileCache::getCachedFile(url);
    const Value file = bytes ? Json::decode(textOf(*bytes)) : Value();
    const Value first = file.isObject() && file.object()->size() > 0 ? (*file.object()->begin()).value : Value();
    return first.isObject() ? first.as<ObjectRef>() : nullptr;
}

} // namespace

ObjectRef TutorialManager::definitionOf(const std::string& id) {
    if (const Value& known = tutDefs->get(id); known.isObject()) return known.as<ObjectRef>();
    if (_absent.contains(id)) return nullptr;
    if (const ObjectRef loaded = loadedFile(id)) {
        tutDefs->put(id, loaded);
        return loaded;
    }
    const auto stories = NarrativeDefs::instance();
    const Value& comic = tutDefs->get("base_bumper_tutorial");
    if (const BumperDef* bumper = stories->findBumper(id); bumper && comic.isObject())
        return NarrativeDefs::newBumperTutorial(*bumper, *comic.object());
    const LoadProxy* content = LoadProxy::instance();
    if (content && content->getToc("kUrlCDN") && content->allAssetsLoaded())
        _absent.insert(id); // nothing comes any more
    return nullptr;
}

TutorialPtr TutorialManager::getTutorial(const std::string& id) {
    if (id.empty()) return nullptr;
    if (!tutDefs) {
        Shell::onFatalError({.message = "Tutorial Defs is NULL! Did you break the tutorial json file?!?"});
        return nullptr;
    }
    const auto tutorial = std::make_shared<Tutorial>();
    tutorial->id = id;
    try {
        const ObjectRef definition = definitionOf(id);
        if (!definition) return nullptr;
        // Steps keep what they find out, which is true for this run alone.
        tutorial->init(*definition->copyDeep());
    } catch (const Error& error) { // the game goes on without it
        Log::Error("tutorial " + id + " can't be read: " + error.text());
        return nullptr;
    }
    return tutorial;
}

// ---- starting

bool TutorialManager::startTutorial(const std::string& id, bool makeActive, const ObjectRef& context) {
    if (startTutorialRun(getTutorial(id), makeActive, context)) return true;
    onTutorialFinish(id);
    return false;
}

bool TutorialManager::startTutorialRun(const TutorialPtr& tutorial, bool makeActive, const ObjectRef& context) {
    if (!tutorial || !tutorial->shouldRun(context)) return false;
    if (makeActive && activeTutorial) destroyTutorial(TutorialPtr(activeTutorial));
    // The next one of the queue leads by now: it may be of the same id.
    for (const TutorialPtr& other : std::vector(runningTutorials))
        if (other->active && other->id == tutorial->id && (makeActive || other != activeTutorial)) other->abandon();
    if (makeActive) activeTutorial = tutorial;
    runningTutorials.push_back(tutorial);
    tutorial->start();
    if (tutorial->active && tutorial->states.empty()) destroyTutorial(tutorial);
    return true;
}

bool TutorialManager::startCustomTutorial(const TutorialPtr& tute, bool /*makeActive*/) {
    return startTutorialRun(tute, false, nullptr);
}

bool TutorialManager::startTutorialFromIndex(const std::string& id, int stateIndex, bool makeActive) {
    if (!startTutorial(id, makeActive)) return false;
    const auto newest = std::ranges::find(runningTutorials.rbegin(), runningTutorials.rend(), id, &Tutorial::id);
    const TutorialPtr tutorial = makeActive ? activeTutorial : newest != runningTutorials.rend() ? *newest : nullptr;
    while (tutorial && tutorial->active && tutorial->curState >= 0 && tutorial->curState < stateIndex)
        if (!tutorial->toNextState()) break;
    return true;
}

bool TutorialManager::startOnBootTutorial() {
    const TutorialPtr tutorial = std::exchange(onBootTutorial, nullptr);
    if (!tutorial || !tutorial->active) return false;
    activeTutorial = tutorial;
    runningTutorials.push_back(tutorial);
    tutorial->resume();
    return true;
}

bool TutorialManager::willRunTutorial(const std::string& id) {
    const TutorialPtr tutorial = getTutorial(id);
    return tutorial && tutorial->shouldRun();
}

bool TutorialManager::queueActiveTutorial(const std::string& id) {
    if (!isTutorialActive()) return startTutorial(id, true);
    queuedActiveTutorials.push_back(id);
    return true;
}

bool TutorialManager::startTutorials(const std::vector<std::string>& ids, const std::function<void()>& onEnd) {
    bool started = false;
    for (const std::string& id : ids) {
        if (started)
            queueActiveTutorial(id);
        else
            started = startTutorial(id, true);
        if (!started && !getTutorial(id)) Log::Error("Failed to start tutorial " + id);
    }
    const auto isPending = [this, ids] {
        return std::ranges::any_of(ids, [this](const std::string& id) {
            return isTutorialActive(id) || std::ranges::find(queuedActiveTutorials, id) != queuedActiveTutorials.end();
        });
    };
    if (!isPending()) {
        if (onEnd) onEnd();
        return false;
    }
    if (onEnd) {
        const auto key = std::make_shared<Listeners<const std::string&>::Key>();
        *key = onTutorialFinish.add([this, key, isPending, onEnd](const std::string&) {
            if (isPending()) return;
            onTutorialFinish.remove(*key);
            onEnd();
        });
    }
    return true;
}

std::string TutorialManager::startFirst(const ArrayRef& ids, const ObjectRef& context) {
    if (!ids || !DebugOptions::getDebugOption(DebugOptions::kTutorialEnabled, false)) return "";
    for (const Value& entry : *ids)
        if (std::string id = entry.ToString(); startTutorial(id, true, context)) return id;
    return "";
}

// ---- ending

void TutorialManager::destroyTutorial(const TutorialPtr& tutorial) {
    if (!tutorial->active) return;
    const bool wasActive = tutorial == activeTutorial;
    if (wasActive) activeTutorial = nullptr;
    tutorial->destroy();
    onTutorialFinish(tutorial->id);
    while (wasActive && !queuedActiveTutorials.empty() && !isTutorialActive()) {
        const std::string next = queuedActiveTutorials.front();
        queuedActiveTutorials.pop_front();
        startTutorial(next, true);
    }
}

void TutorialManager::destroyTutorial(const std::string& id) {
    for (auto running = runningTutorials.rbegin(); running != runningTutorials.rend(); ++running)
        if ((*running)->id == id && (*running)->active) return destroyTutorial(TutorialPtr(*running));
}

void TutorialManager::destroyActiveTutorial(bool clearActiveQueue) {
    if (clearActiveQueue) queuedActiveTutorials.clear();
    if (activeTutorial) destroyTutorial(TutorialPtr(activeTutorial));
}

// ---- what happens in the game

void TutorialManager::sendInterest(std::string_view name, const ObjectRef& data) {
    TutorialManager* manager = instance();
    if (!manager || manager->runningTutorials.empty()) return;
    // Steps start and end others meanwhile.
    Scratch<TutorialPtr> running;
    running->assign(manager->runningTutorials.begin(), manager->runningTutorials.end());
    for (auto next = running->rbegin(); next != running->rend(); ++next) {
        const TutorialPtr tutorial = *next;
        if (!tutorial->active) continue;
        const std::string_view ending = tutorial->handleInterest(name, data.get());
        if (!ending.empty() && ending != TutorialActions::kActionRepeat) manager->destroyTutorial(tutorial);
    }
}

bool TutorialManager::update() {
    if (runningTutorials.empty()) return false;
    bool anyRuns = false;
    Scratch<TutorialPtr> running;
    running->assign(runningTutorials.begin(), runningTutorials.end());
    for (auto next = running->rbegin(); next != running->rend(); ++next) {
        if (!(*next)->active) continue;
        anyRuns = true;
        (*next)->onUpdate();
    }
    flushRunningTutorials();
    return anyRuns;
}

void TutorialManager::flushRunningTutorials() {
    std::erase_if(runningTutorials, [this](const TutorialPtr& tutorial) {
        if (!tutorial->active && tutorial == activeTutorial) activeTutorial = nullptr;
        return !tutorial->active;
    });
}

bool TutorialManager::holdsPopups() const {
    const auto blocks = [](const TutorialPtr& tutorial) {
        const Value& flag = tutorial->flags->get(kBlockQuests);
        return !tutorial->active || flag.isNull() || Convert::toBool(flag);
    };
    return std::ranges::any_of(runningTutorials, &Tutorial::active) && std::ranges::all_of(runningTutorials, blocks);
}

} // namespace ZOL
