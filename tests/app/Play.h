// The real game against the real local server, played by scripts.
#pragma once

#include "core/Date.h"
#include "core/Digest.h"
#include "localserver/Accounts.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

class Play : public testing::Test {
protected:
    ~Play() override { std::filesystem::remove_all(folder); }

    // The state stays from one script to the next, as on a device. Nobody looks: nothing is rasterised. Server and game
    // may live so many hours later than this machine. After an exception the game starts over, and the script may go on
    // all the same: each is a failure.
    void run(const std::string& script, int hours = 0) {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/script") << script;
        const std::string command = "cd " ZOL_SOURCE_DIR
                                    " && ASAN_OPTIONS=detect_leaks=0 GALLIUM_NOOP=true ZOL_LATER=" +
                                    std::to_string(hours * 3600 + untilMorning) + " ZOL_STATE=" + folder +
                                    "/server tools/play " ZOL_BUILD_DIR " --size 540x960 --state " + folder +
                                    "/game --script " + folder + "/script > " + folder + "/log 2>&1";
        if (std::system(command.c_str()) != 0) FAIL() << contentOf("log");
        for (const std::string& error : errors()) EXPECT_FALSE(error.starts_with("exception: ")) << error;
    }
    std::string contentOf(const std::string& file) const { return read(folder + "/" + file); }
    static std::string read(const std::string& path) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
    std::vector<std::string> errors() const {
        std::vector<std::string> found;
        std::istringstream log(contentOf("log"));
        for (std::string line; std::getline(log, line);)
            for (const char* kind : {"error: ", "exception: ", "assertion failed: "})
                if (line.starts_with(kind)) found.push_back(line);
        return found;
    }

    // The loudest sample of a recording, 0 to 1.
    float peakOf(const std::string& recording) const {
        std::ifstream file(folder + "/" + recording, std::ios::binary);
        constexpr int kHeader = 44;
        file.seekg(kHeader);
        int peak = 0;
        for (std::int16_t sample; file.read(reinterpret_cast<char*>(&sample), sizeof sample);)
            peak = std::max(peak, std::abs(int(sample)));
        return float(peak) / 32768;
    }
    // How loud a recording is on the whole, in dB below full scale.
    double loudnessOf(const std::string& recording) const {
        const std::string samples = contentOf(recording).substr(44);
        double sum = 0;
        for (std::size_t at = 0; at + 1 < samples.size(); at += 2) {
            std::int16_t sample = 0;
            samples.copy(reinterpret_cast<char*>(&sample), sizeof sample, at);
            sum += std::pow(sample / 32768.0, 2);
        }
        return 10 * std::log10(sum / double(samples.size() / 2) + 1e-10);
    }
    // How long a recording is.
    double secondsOf(const std::string& recording) const {
        return double(std::filesystem::file_size(folder + "/" + recording)) / (48000 * 2 * sizeof(std::int16_t));
    }
    // The server's records of the only player, between two scripts.
    QuenCore::Value recorded(const char* section) const {
        localserver::Accounts accounts(folder + "/server");
        return accounts.sections(*accounts.database().run("SELECT id FROM account")[0][0])->get(section);
    }
    // As if he had trained his cards for long: he wins whatever comes.
    void strengthenCards() const {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef cards = accounts.section(player, "battleCards");
        for (const auto& [type, card] : *cards) {
            card.object()->put("evo", 2);
            card.object()->put("xp", 100'000);
        }
        accounts.store(player, "battleCards", cards);
    }
    // As if a city had had so many people and earned so much.
    void enrichCity(int people, int coins) const {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const auto change = [&](const char* section, const char* key, int value) {
            const QuenCore::ObjectRef record = accounts.section(player, section);
            record->put(key, value);
            accounts.store(player, section, record);
        };
        change("cityData", "vmx", people);
        change("userDetails", "cSoftC", coins);
    }
    // As if the player had moved the bars.
    void setVolumes(const std::string& music, const std::string& sounds) const {
        const std::string file = folder + "/game/preferences.json";
        std::string own = contentOf("game/preferences.json");
        own.resize(own.rfind('}'));
        std::ofstream(file) << own << R"(,"kMusicVolumeKey":[)" << music << R"(],"kSoundVolumeKey":[)" << sounds
                            << "]}";
    }

    // Duels end with the day, and none begins in its last minutes: then server and game live in the next day. Else they
    // live now, since what the server draws depends on how much later it is there.
    const std::int64_t untilMorning = QuenCore::Date::currentTimeSecs() % 86'400 > 84'600 ? 1800 : 0;
    const std::string folder = (std::filesystem::temp_directory_path() / QuenCore::Util::newGuid()).string();
};
