#include "player/StatTracker.h"

#include "client/DeviceSettings.h"
#include "core/Date.h"
#include "core/Json.h"
#include "core/NumberText.h"
#include "platform/engine/Clock.h"
#include "player/UserManager.h"

#include <limits>
#include <map>
#include <thread>

namespace ZOL::StatTracker {

namespace {

using device::EventParameters;

struct LongDataSet {
    std::int64_t min = std::numeric_limits<std::int64_t>::max(), max = std::numeric_limits<std::int64_t>::min();
    std::int64_t sum = 0, count = 0;

    void recordDataSet(std::int64_t data) {
        min = std::min(min, data);
        max = std::max(max, data);
        sum += data;
        count++;
    }
    ObjectRef toObject() const { return ASObject::make({{"min", min}, {"max", max}, {"sum", sum}, {"count", count}}); }
};

// Bytes in use. This platform has no such figures: they are 0.
struct Memory {
    std::uint64_t allocations = 0, gcMemory = 0, gcMemoryHeap = 0, totalUsed = 0;
};
Memory readMemory() { return {}; }

struct CriticalData {
    std::string name;
    ObjectRef metaData;
    double frameTime = 0; // s, since the last count of frames
    std::int32_t frames = 0;
    LongDataSet gcAllocations, gcMemory, deltaMemory, totalMemory, fps;
};

struct LoadPoint {
    std::string id;
    bool firstTimeLoad = false; // on this device
    float time = 0;             // s, since its start or the end of the data
    float sinceLastReport = 0;  // s, with the loading screen open
    float dataTime = 0, assetTime = 0;
    std::int64_t dataCount = 0, dataBytes = 0, assetCount = 0, assetBytes = 0;
};

std::optional<CriticalData> _criticalData;
bool _criticalPaused = false;
Memory lastMemory;
std::optional<LoadPoint> _loadingPoint;
std::map<std::string, float> interactions; // when they began

enum class Needs { Nothing, Session };

// The user comes first, then what there is to say.
void send(const char* command, CallArgs args, Needs needs = Needs::Session) {
    Gateway* gateway = Gateway::instance();
    if (!gateway || (needs == Needs::Session && !gateway->hasSession())) return;
    args.insert(args.begin(), {"userID", gateway->getUserID()});
    gateway->callBackground(command, std::move(args));
}

std::pair<std::string, Value> platform() { return {"device", DeviceSettings::getPlatformDetails()}; }

std::string text(float value) { return NumberText::general(value); }

void monitor(const char* event, EventParameters parameters = {}) {
    addDeviceDetails(parameters);
    monitoring().record(event, parameters);
}

float percentOf(const LoaderState& loader) {
    return loader.totalItems > 0 ? 100 * float(loader.itemsLoaded) / float(loader.totalItems) : 0;
}

void recordLoadProgress() {
    const auto data = loaderState("data"), assets = loaderState("assets");
    const bool hasData = data && data->isFinished;
    send("stats/recordLoadProgress",
         {platform(),
          {"data", ASObject::make({{"id", _loadingPoint->id},
                                   {"dataProgress", getProgressOnLoader(data)},
                                   {"assetProgress", getProgressOnLoader(assets)},
                                   {"dataLoadTime", hasData ? _loadingPoint->dataTime : _loadingPoint->time},
                                   {"assetLoadTime", hasData ? _loadingPoint->time : 0.0f}})}});
    _loadingPoint->sinceLastReport = 0;
}

} // namespace

void init() {
    _criticalData.reset();
    _criticalPaused = false;
    abortLoadPoint();
}

device::Monitoring& monitoring() {
    static device::Monitoring kit;
    return kit;
}

void setUserId(const std::string& userId) { monitoring().setUserAttribute("ZolUserId", userId); }

void addDeviceDetails(EventParameters& parameters) {
    using namespace DeviceSettings;
    const std::pair<const char*, std::string> details[] = {
        {"ZolDeviceCategory", deviceCategory},
        {"ZolMetricsCategory", gpuCategory},
        {"ZolCpuCategory", cpuCategory},
        {"ZolGPU", gpuIdentifier},
        {"ZolCPU", cpuIdentifier},
        {"ZolCPUCores", std::to_string(std::thread::hardware_concurrency())}};
    parameters.insert(parameters.end(), std::begin(details), std::end(details));
}

void recordPrintFrameStats(float frameTime, bool isLoadingScreenOpen) {
    const Memory memory = readMemory();
    if (_criticalData && !_criticalPaused) {
        const auto change = [](std::uint64_t now, std::uint64_t before) { return std::int64_t(now - before); };
        _criticalData->frames++;
        _criticalData->gcAllocations.recordDataSet(change(memory.allocations, lastMemory.allocations));
        _criticalData->gcMemory.recordDataSet(change(memory.gcMemory, lastMemory.gcMemory));
        _criticalData->deltaMemory.recordDataSet(change(memory.totalUsed, lastMemory.totalUsed));
        _criticalData->totalMemory.recordDataSet(std::int64_t(memory.totalUsed));
        _criticalData->frameTime += frameTime;
        if (_criticalData->frameTime > 1) {
            _criticalData->fps.recordDataSet(_criticalData->frames);
            _criticalData->frameTime -= 1;
            _criticalData->frames = 0;
        }
    }
    if (_loadingPoint) {
        constexpr float LoadingPointAnalyticsRate = 30; // s
        _loadingPoint->time += frameTime;
        if (isLoadingScreenOpen) _loadingPoint->sinceLastReport += frameTime;
        if (_loadingPoint->sinceLastReport > LoadingPointAnalyticsRate) recordLoadProgress();
    }
    lastMemory = memory;
}

// ---- stretches of play

void startCriticalPoint(std::string name, ObjectRef criticalMetaData) {
    _criticalData = CriticalData{.name = std::move(name), .metaData = std::move(criticalMetaData)};
}

void pauseCriticalPoint(bool paused) {
    _criticalPaused = paused;
    lastMemory = {};
}

void endCriticalPoint(bool logToS3) {
    if (!_criticalData) return;
    _criticalPaused = false;
    const CriticalData data = std::move(*_criticalData);
    _criticalData.reset();
    if (data.frames == 0) return;

    const std::pair<const char*, const LongDataSet*> sets[] = {{"gcAllocations", &data.gcAllocations},
                                                               {"gcMemory", &data.gcMemory},
                                                               {"deltaMemory", &data.deltaMemory},
                                                               {"totalMemory", &data.totalMemory},
                                                               {"fps", &data.fps}};
    const ObjectRef metrics = ASObject::make();
    for (const auto& [name, set] : sets) metrics->put(name, set->toObject());
    const ObjectRef report = ASObject::make({{"metrics", metrics}, {"metaData", data.metaData}});
    send("stats/recordCriticalSection", {{"name", data.name}, platform(), {"data", Json::encode(report)}},
         Needs::Nothing);

    EventParameters figures;
    for (const auto& [name, set] : {std::pair{"FrameRate", &data.fps},
                                    {"GCAlloc", &data.gcAllocations},
                                    {"GCMemory", &data.gcMemory},
                                    {"TotalMemory", &data.totalMemory},
                                    {"DeltaMemory", &data.deltaMemory}}) {
        figures.emplace_back(name, text(float(set->sum) / float(set->count)));
        figures.emplace_back(std::string(name) + "Min", text(float(set->min)));
        figures.emplace_back(std::string(name) + "Max", text(float(set->max)));
    }
    figures.emplace_back("SectionName", data.name);
    monitor("ZolProfileSection", std::move(figures));

    Gateway* gateway = logToS3 ? Gateway::instance() : nullptr;
    if (!gateway) return;
    const std::string user = UserManager::user ? UserManager::user->userID() : "";
    gateway->callBackground("debug/logJsonToDump",
                            {{"userID", user.empty() ? "NONE" : user},
                             {"device", DeviceSettings::getOSVersion()},
                             {"filename", "crit:" + data.name + "_" + Date(true).formatTimeStrLocal("yyyyMMddHHmmss")},
                             {"data", report}});
}

// ---- downloads

void startLoadPoint(std::string id, bool firstTimeLoad) {
    _loadingPoint = LoadPoint{.id = std::move(id), .firstTimeLoad = firstTimeLoad};
    recordLoadProgress();
}

void endDataLoad(int dataCount, std::int64_t dataBytes) {
    if (!_loadingPoint) return;
    _loadingPoint->dataTime = std::exchange(_loadingPoint->time, 0.0f);
    _loadingPoint->dataCount = dataCount;
    _loadingPoint->dataBytes = dataBytes;
}

void endAssetLoad(int assetCount, std::int64_t assetBytes) {
    if (!_loadingPoint) return;
    _loadingPoint->assetTime = _loadingPoint->time;
    _loadingPoint->assetCount = assetCount;
    _loadingPoint->assetBytes = assetBytes;
}

void endLoadPoint() {
    if (!_loadingPoint) return;
    const LoadPoint done = std::move(*_loadingPoint);
    _loadingPoint.reset();
    monitor(done.firstTimeLoad ? "ZolFirstLoad" : "ZolLoad", {{"DataCount", text(float(done.dataCount))},
                                                              {"DataBytes", text(float(done.dataBytes))},
                                                              {"AssetCount", text(float(done.assetCount))},
                                                              {"AssetBytes", text(float(done.assetBytes))},
                                                              {"AssetLoadTime", text(done.assetTime)},
                                                              {"DataLoadTime", text(done.dataTime)}});
    send("stats/recordLoadPoint",
         {platform(),
          {"firstTime", done.firstTimeLoad},
          {"data", ASObject::make({{"dataLoadTime", done.dataTime},
                                   {"dataCount", done.dataCount},
                                   {"dataBytes", done.dataBytes},
                                   {"assetLoadTime", done.assetTime},
                                   {"assetCount", done.assetCount},
                                   {"assetBytes", done.assetBytes},
                                   {"id", done.id}})}},
         Needs::Nothing);
}

void abortLoadPoint() { _loadingPoint.reset(); }

float getProgressOnLoader(const std::optional<LoaderState>& loader) {
    if (!loader) return 0;
    return loader->isFinished ? 100 : loader->isRunning ? percentOf(*loader) : 0;
}

void recordLoadCheck(const std::string& id) {
    const bool isCompleted = !_loadingPoint || _loadingPoint->id != id;
    const ObjectRef report = ASObject::make({{"loadCompleted", isCompleted}, {"id", id}});
    for (const char* name : {"data", "asset"}) {
        const std::string key = name;
        const LoaderState done{.isFinished = true};
        const LoaderState state =
            isCompleted ? done : loaderState(key == "data" ? "data" : "assets").value_or(LoaderState());
        report->put(key + "Progress", state.isFinished ? 100.0f : percentOf(state));
        report->put(key + "Bytes", state.bytesLoaded);
        report->put(key + "Items", std::int64_t(state.itemsLoaded));
    }
    report->put("loadTime", isCompleted ? 0.0f : _loadingPoint->time);
    send("stats/recordLoadCheck", {platform(), {"data", report}});
}

// ---- single measurements

void recordUIResponseTime(float responseTime, const std::string& screen) {
    monitor("ZolUIResponse", {{"ReponseTime", text(responseTime)}, {"Screen", screen}});
    send("stats/recordUIResponseTime", {{"screen", screen}, platform(), {"responseTime", responseTime}});
}

void recordAppRestoreTime(float restoreTime) {
    monitor("ZolRestore", {{"RestoreTime", text(restoreTime)}});
    send("stats/recordAppRestoreTime", {platform(), {"responseTime", restoreTime}});
}

void startCriticalInteraction(const std::string& id) { interactions[id] = engine::Clock::realTime(); }

void endCriticalInteration(const std::string& id) {
    const auto interaction = interactions.extract(id);
    if (!interaction) return;
    const float time = engine::Clock::realTime() - interaction.mapped();
    monitor("ZolCriticalInteraction", {{"Time", text(time)}, {"InteractionID", id}});
    send("stats/recordCriticalInteraction", {{"id", id}, platform(), {"time", time}});
}

void recordError(const std::string& message, const std::string& trace) {
    monitor("ZolException", {{"Message", message}, {"Trace", trace}});
}

void recordMemoryWarning() {
    const Memory memory = readMemory();
    const std::pair<const char*, std::uint64_t> figures[] = {
        {"totalMemory", memory.totalUsed}, {"totalManaged", memory.gcMemoryHeap}, {"usedManaged", memory.gcMemory}};
    EventParameters parameters;
    CallArgs args{platform()};
    for (const auto& [name, bytes] : figures) {
        parameters.emplace_back(name, std::to_string(bytes));
        args.emplace_back(name, std::int64_t(bytes));
    }
    monitor("ZolMemoryWarning", std::move(parameters));
    send("stats/recordMemoryWarning", std::move(args));
}

void recordAppBackground() { monitor("ZolAppBackground"); }

} // namespace ZOL::StatTracker
