/*
 * Records a battle as its inputs plus one verify stream per frame, and finds the first frame where
 * a new run departs from them. addFrame stores each stream as changes against the one before, so
 * frames can only be read from the first onwards. rerun rebuilds them in that order beside a fresh
 * simulation. encode and decode turn the whole into a compressed file and back.
 */
#include "battle/sim/BattleRecording.h"

#include "battle/sim/BattleSim.h"
#include "core/Json.h"
#include "core/Pack.h"

#include <algorithm>
#include <cstring>

namespace ZOLBattle {

namespace {

// decode refuses any other number, so a change to the file layout needs a new one here.
constexpr std::int32_t kVersion = 1;
constexpr std::size_t kMaxUnpacked = std::size_t{1} << 30;
// Limits one frame's stream to 16 MiB. It is tested before memory is reserved for a size read from
// the file.
constexpr std::size_t kMaxStream = std::size_t{1} << 24;

// Small numbers take one byte.
void writeCount(ByteArray& out, std::size_t count) {
    // Seven bits a byte, lowest first, with the top bit set while more follow: 300 becomes 172 and
    // 2.
    for (; count > 127; count >>= 7) out.WriteByte(static_cast<std::uint8_t>(count | 128));
    out.WriteByte(static_cast<std::uint8_t>(count));
}

std::size_t readCount(ByteArray& in) {
    std::size_t count = 0;
    // Stops after nine bytes at the latest, which makes 63 bits, so the shift stays within the
    // type. 172 and 2 give 44 + 256 = 300.
    for (int shift = 0; shift < 63; shift += 7) {
        const std::uint8_t byte = in.ReadByte();
        count |= std::size_t{byte & 127u} << shift;
        if (byte < 128) break;
    }
    return count;
}

// Where the next few bytes of both are equal, nothing has changed. Near the end of a stream fewer do.
bool equalAhead(ByteView now, std::size_t at, ByteView before, std::ptrdiff_t shift) {
    constexpr std::size_t kAhead = 8;
    const auto from = static_cast<std::ptrdiff_t>(at) + shift;
    if (from < 0 || from >= static_cast<std::ptrdiff_t>(before.size())) return false;
    // Both places are inside their streams here, so at least one byte is compared. Callers must
    // make sure that at is below the size of now.
    const std::size_t left = std::min(now.size() - at, before.size() - static_cast<std::size_t>(from));
    return std::memcmp(&now[at], &before[static_cast<std::size_t>(from)], std::min(left, kAhead)) == 0;
}

// Runs taken from the stream before, each followed by new bytes. What has come or gone between the two moves the rest:
// besides the same place, a run may come from as far before the end.
void writeChanges(ByteArray& out, ByteView now, ByteView before) {
    // If the stream grows from 100 to 104 bytes this is -4, and byte 50 of the new one is compared
    // with byte 46 of the old.
    const auto moved = static_cast<std::ptrdiff_t>(before.size()) - static_cast<std::ptrdiff_t>(now.size());
    writeCount(out, now.size());
    for (std::size_t at = 0; at < now.size();) {
        // The same place is preferred. The place counted from the end is used only when the bytes
        // ahead match there alone.
        const bool fromEnd = !equalAhead(now, at, before, 0) && equalAhead(now, at, before, moved);
        const std::ptrdiff_t shift = fromEnd ? moved : 0;
        const std::size_t start = at;
        const auto same = [&] {
            const auto from = static_cast<std::ptrdiff_t>(at) + shift;
            return from >= 0 && from < static_cast<std::ptrdiff_t>(before.size()) &&
                   now[at] == before[static_cast<std::size_t>(from)];
        };
        while (at < now.size() && same()) at++;
        // The lowest bit tells where the run comes from: 20 bytes counted from the end are written
        // as 41, and 20 from the same place as 40. A run may be empty, but then new bytes follow,
        // because neither place matched ahead.
        writeCount(out, (at - start) * 2 + fromEnd);
        const std::size_t changed = at;
        while (at < now.size() && !equalAhead(now, at, before, 0) && !equalAhead(now, at, before, moved)) at++;
        writeCount(out, at - changed);
        for (std::size_t i = changed; i < at; ++i) out.WriteByte(now[i]);
    }
}

Bytes readChanges(ByteArray& in, const Bytes& before) {
    const std::size_t size = readCount(in);
    if (size > kMaxStream) throw FormatError("a battle's stream of " + std::to_string(size) + " bytes");
    Bytes now;
    now.reserve(size);
    const auto moved = static_cast<std::ptrdiff_t>(before.size()) - static_cast<std::ptrdiff_t>(size);
    while (now.size() < size) {
        const std::size_t run = readCount(in);
        const std::size_t count = run / 2;
        const auto from = static_cast<std::ptrdiff_t>(now.size()) + (run % 2 ? moved : 0);
        // A start right at the end of the old stream is allowed for an empty run. The first frame
        // needs that, as nothing comes before it.
        if (from < 0 || static_cast<std::size_t>(from) > before.size() ||
            count > std::min(before.size() - static_cast<std::size_t>(from), size - now.size()))
            throw FormatError("a run outside the stream before");
        now.insert(now.end(), before.begin() + from, before.begin() + from + static_cast<std::ptrdiff_t>(count));
        const std::size_t fresh = readCount(in);
        // A pair that adds no byte is refused, because the loop would never end on it.
        if (fresh > size - now.size() || count + fresh == 0) throw FormatError("a run outside the stream");
        for (std::size_t i = 0; i < fresh; ++i) now.push_back(in.ReadByte());
    }
    return now;
}

ByteArray streamOf(const Bytes& bytes) {
    ByteArray stream;
    stream.setFrom(bytes);
    stream.setPosition(0);
    return stream;
}

} // namespace

void BattleRecording::addFrame(const BattleState& state) {
    const Bytes now = state.serializeBytes().toArray();
    // The frame number stands in front in full, so that rerun knows how far to advance before it
    // compares.
    _frames.WriteLong(state._curFrame);
    writeChanges(_frames, now, _last);
    _last = now;
}

void BattleRecording::setInputs(const BattleSim& sim) { _inputs = BattleInputs(sim); }

std::optional<BattleRecording::Difference> BattleRecording::rerun(const DataSetRef& dataSet) const {
    BattleSim sim(dataSet);
    _inputs.start(sim);
    // Reading moves the position, so a copy is read and the recording stays as it is.
    ByteArray frames = _frames;
    frames.setPosition(0);
    Bytes recorded;
    while (frames.UnreadLen() > 0) {
        const std::int64_t frame = frames.ReadLong();
        // Rebuilt for every frame read, equal or not, since the next one is stored as changes
        // against it.
        recorded = readChanges(frames, recorded);
        while (sim._simCurFrame < frame && !sim._complete) sim.advanceSim(1, 1);
        ByteArray now = sim.getCurState().serializeBytes();
        // The cheap test on whole streams comes first. The buffer can be longer than what was
        // written, hence the cut to Length.
        if (std::ranges::equal(now.getRawBuffer().first(static_cast<std::size_t>(now.Length())), recorded)) continue;
        ByteArray before = streamOf(recorded);
        now.setPosition(0);
        try {
            // Reads both streams side by side, without a state to write, just to learn which value
            // differs. The exception carries its name and both values.
            BattleState::WriteVerifyBytes(before, &now, nullptr, false);
        } catch (const CompareBufferException& error) {
            return Difference{frame, error.what()};
        }
        // Reached when all values read agree although the bytes do not, so the difference lies
        // behind them.
        return Difference{frame, "what follows the last value"};
    }
    return {};
}

// ---- files

Bytes BattleRecording::encode() const {
    ByteArray file;
    file.WriteInt(kVersion);
    // The order is version, inputs as JSON, then frames, and decode reads them in the same order.
    file.WriteByteArray(bytesOf(Json::encode(_inputs.encode())));
    file.WriteByteArray(_frames.getRawBuffer().first(static_cast<std::size_t>(_frames.Length())));
    return Util::deflateGZIP(file.getRawBuffer().first(static_cast<std::size_t>(file.Length())));
}

void BattleRecording::decode(ByteView file, DataSet& dataSet) {
    ByteArray unpacked = streamOf(Util::inflateGZIP(file, kMaxUnpacked));
    if (const std::int32_t version = unpacked.ReadInt(); version != kVersion)
        throw FormatError("a recording of version " + std::to_string(version));
    const Value inputs = Json::decode(textOf(unpacked.ReadByteArray()));
    if (!inputs.isObject()) throw FormatError("a recording without inputs");
    _inputs.decode(*inputs.object(), dataSet);
    _frames = streamOf(unpacked.ReadByteArray());
    _last.clear();
}

} // namespace ZOLBattle
