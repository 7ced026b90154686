/*
 * Builds a small replay stream and checks what DbgReplaySeq reads from it. Recording writes the
 * version, an init frame and then one frame per sample into bytes. It links each unit and battle
 * node to the one before, so unit() and frame() have to be called in order of time. The tests take
 * the stream from threeSamples() and decode it whole, cut it short, overwrite single numbers in it
 * or play it back. The positions in frameStarts tell them where to cut and overwrite.
 */
#include "battle/sim/DbgReplaySeq.h"
#include "core/ByteArray.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

using Deck = ReplayNodeFrame_Battle::ReplayDeck;

// Encodes frames as a recording does: nodes link to the ones before.
struct Recording {
    Recording() {
        bytes.WriteInt(DbgReplaySeq::kVersion);
        ReplayFrame start;
        auto set = std::make_unique<ReplayNodeSet>(ReplayNodeSet::Type_Battle);
        auto init = std::make_shared<ReplayNodeFrame_BattleInit>();
        init->mapEnv = "desert";
        init->gridX = 2;
        init->gridY = 1;
        init->squadGrid = Grid<GridNode>(2, 1);
        init->squadGrid(1, 0).flags = GridNode::kGridFlag_Gate | 7;
        init->terHeight = Grid<std::uint8_t>(2, 1);
        init->terHeight(1, 0) = 3;
        init->atkCards = {UnitClassIdentifier("soldier", 1, 2, 3), UnitClassIdentifier("tank")};
        set->nodeFrames.push_back(init);
        start.nodeSets.push_back(std::move(set));
        start.encode(bytes, false);
    }

    // Links the node to the latest one with the same id; for a new id, last[id] is still null.
    // kept holds on to each node, because last lets go of the older ones.
    std::shared_ptr<ReplayNodeFrame_BattleUnit> unit(std::int16_t id, float x, float health) {
        auto node = std::make_shared<ReplayNodeFrame_BattleUnit>();
        node->id = id;
        node->pos = {x, 0, 10};
        node->dir = {0, 0, 1};
        node->health = health;
        node->prevUnitFrame = last[id];
        last[id] = node;
        kept.push_back(node);
        return node;
    }

    // The units come from unit() and are already linked. The battle set has to stay the first set
    // in the frame, since BadNumbersStopTheDecoding counts its place in bytes from the start of
    // the frame.
    void frame(std::int64_t time, std::vector<std::shared_ptr<ReplayNodeFrame_BattleUnit>> units, Deck deck,
               std::vector<std::int32_t> removed = {}) {
        ReplayFrame frame;
        frame.time = time;
        auto battle = std::make_unique<ReplayNodeSet>(ReplayNodeSet::Type_Battle);
        auto node = std::make_shared<ReplayNodeFrame_Battle>();
        node->_maxTimeFrames = 600;
        node->_atkDeck = std::move(deck);
        node->_prevBattleFrame = lastBattle;
        lastBattle = node;
        kept.push_back(node);
        battle->nodeFrames.push_back(node);
        auto set = std::make_unique<ReplayNodeSet_Units>();
        set->nodeFrames.assign(units.begin(), units.end());
        for (const std::int32_t id : removed) set->removedNodes.push_back({id, 0});
        frame.nodeSets.push_back(std::move(battle));
        frame.nodeSets.push_back(std::move(set));
        // Taken before encoding, so it is the place of the frame's first byte.
        frameStarts.push_back(bytes.Position());
        frame.encode(bytes, false);
    }

    ByteArray bytes;
    std::vector<std::int64_t> frameStarts;
    std::map<std::int16_t, std::shared_ptr<ReplayNodeFrame_BattleUnit>> last;
    std::shared_ptr<ReplayNodeFrame_Battle> lastBattle;
    std::vector<std::shared_ptr<ReplayNodeFrame>> kept; // as a recording keeps its frames
};

Deck deckWith(float energy, std::vector<std::int16_t> cards) {
    Deck deck;
    deck._energy = energy;
    for (const std::int16_t card : cards) deck._slotcards.emplace_back()._instanceID = card;
    return deck;
}

// A set of another type raises std::bad_cast, which fails the test.
const ReplayNodeSet_Units& unitsOf(const DbgReplaySeq& seq, std::int32_t frame) {
    return dynamic_cast<const ReplayNodeSet_Units&>(*seq.getFrame(frame)->getNodeSet(ReplayNodeSet::Type_Unit));
}

// Three samples: unit 1 moves, unit 2 stands still and is then removed, unit 3 comes late.
Recording threeSamples() {
    Recording recording;
    // From the first sample to the second the deck changes in energy alone, and in the third the
    // number of cards changes.
    recording.frame(0, {recording.unit(1, 5, 100), recording.unit(2, 6, 50)}, deckWith(2, {4, 5}));
    recording.frame(30, {recording.unit(1, 7, 100), recording.unit(2, 6, 50)}, deckWith(3, {4, 5}));
    recording.frame(60, {recording.unit(1, 7, 80), recording.unit(3, 1, 20)}, deckWith(3, {4, 6, 7}), {2});
    return recording;
}

} // namespace

TEST(ReplayFormat, FramesAreWholeAgainAfterDecoding) {
    const Recording recording = threeSamples();
    DbgReplaySeq seq({}, {}, {});
    seq.decode(recording.bytes, true);
    ASSERT_FALSE(seq.hasError());
    ASSERT_EQ(seq.getFramesCount(), 3);

    const auto start =
        seq.getInitFrame().getNodeSet(ReplayNodeSet::Type_Battle)->findNodeFrame<ReplayNodeFrame_BattleInit>();
    EXPECT_EQ(start->mapEnv, "desert");
    EXPECT_EQ(start->squadGrid(1, 0).flags, GridNode::kGridFlag_Gate | 7);
    EXPECT_EQ(start->terHeight(1, 0), 3);
    // The map leads from a card to its place in atkCards, counted from 0.
    EXPECT_EQ(start->atkCardsMap.at(UnitClassIdentifier("tank")), 1);

    const auto& second = unitsOf(seq, 1);
    ASSERT_EQ(second.nodeFrames.size(), 2u);
    EXPECT_NEAR(second._playbackUnitFramesMap.at(1)->pos.x, 7, 0.05);
    // Unit 2 hasn't changed since the first sample, yet the decoded frame has to hold its values
    // in full.
    EXPECT_NEAR(second._playbackUnitFramesMap.at(2)->pos.x, 6, 0.05);
    EXPECT_EQ(second._playbackUnitFramesMap.at(2)->health, 50);

    const auto& third = unitsOf(seq, 2);
    EXPECT_EQ(third._playbackUnitFramesMap.at(1)->health, 80);
    EXPECT_FALSE(third._playbackUnitFramesMap.contains(2));
    EXPECT_NEAR(third._playbackUnitFramesMap.at(3)->pos.x, 1, 0.05);

    const auto deck = [&](std::int32_t frame) {
        return seq.getFrame(frame)
            ->getNodeSet(ReplayNodeSet::Type_Battle)
            ->findNodeFrame<ReplayNodeFrame_Battle>()
            ->_atkDeck;
    };
    // Energy went from 2 to 3 and the cards stayed the same, so only the energy flag is set. The
    // cards must be there nevertheless.
    EXPECT_EQ(deck(1)._dirtyFlags, Deck::kDirtyFlag_Energy);
    EXPECT_EQ(deck(1)._slotcards.at(1)._instanceID, 5);
    EXPECT_EQ(deck(2)._dirtyFlags, -1); // another number of cards
    EXPECT_EQ(deck(2)._slotcards.at(2)._instanceID, 7);
}

TEST(ReplayFormat, CutStreamKeepsTheFramesBefore) {
    const Recording recording = threeSamples();
    // One cut falls two bytes into the third frame, the other takes off only the last byte. An
    // incomplete frame is no error: it is left out whole, and the position ends up at its start.
    for (const std::int64_t length : {recording.frameStarts[2] + 2, recording.bytes.Length() - 1}) {
        ByteArray cut;
        cut.setFrom(recording.bytes.getRawBuffer().first(static_cast<std::size_t>(length)));
        DbgReplaySeq seq({}, {}, {});
        seq.decode(cut, true);
        EXPECT_FALSE(seq.hasError());
        EXPECT_EQ(seq.getFramesCount(), 2);
        EXPECT_EQ(seq.getBytes().Position(), recording.frameStarts[2]);
    }
}

TEST(ReplayFormat, BadNumbersStopTheDecoding) {
    const Recording recording = threeSamples();
    const std::int32_t battleSet = static_cast<std::int32_t>(recording.frameStarts[0]) + 13; // its type
    // The cases are a frame length of 0, a wrong type for the battle set, and a negative and a
    // huge number six bytes after that type.
    for (const auto& [place, number] : {std::pair{battleSet - 13, 0}, std::pair{battleSet, 0x00090000},
                                        std::pair{battleSet + 6, -5}, std::pair{battleSet + 6, 0x7FFFFFFF}}) {
        ByteArray bytes = recording.bytes;
        bytes.WriteReservedInt(place, number);
        DbgReplaySeq seq({}, {}, {});
        seq.decode(bytes, true);
        EXPECT_EQ(seq.getFramesCount(), place == battleSet - 13 ? 3 : 0); // the frame length is only for skipping
        // The huge number stops the decoding without an error, just as a stream that ends too
        // early does. The wrong type and -5 do raise one.
        EXPECT_EQ(seq.hasError(), place != battleSet - 13 && number != 0x7FFFFFFF);
    }
    ByteArray old;
    old.WriteInt(3);
    DbgReplaySeq seq({}, {}, {});
    seq.decode(old, true);
    EXPECT_EQ(seq._errorString, "Invalid Version");
    int calls = 0;
    // Playback can be started even when decoding has failed. With no frames to deliver, the
    // handler isn't called.
    seq.startPlayback([&](DbgReplaySeq&, const ReplayFrameEvent&) { calls++; }, 0);
    EXPECT_TRUE(seq.isPlaying());
    EXPECT_EQ(calls, 0);
}

TEST(ReplayPlayback, FindsTheFramesAroundATime) {
    const Recording recording = threeSamples();
    DbgReplaySeq seq({}, {}, {});
    seq.decode(recording.bytes, true);
    struct Case {
        std::int64_t time;
        std::int32_t first, second;
        float ratio;
    };
    // 45 lies halfway between the samples at 30 and 60: (45 - 30) / 30 = 0.5. From the last sample
    // on, both indices point to it and the ratio is 0.
    for (const Case& c : {Case{45, 1, 2, 0.5f}, Case{60, 2, 2, 0}, Case{99, 2, 2, 0}, Case{0, 0, 1, 0}}) {
        const auto found = seq.getFrameAtTime(c.time);
        EXPECT_EQ(found.f1Idx, c.first) << c.time;
        EXPECT_EQ(found.f2Idx, c.second) << c.time;
        EXPECT_EQ(found.t, c.ratio) << c.time;
    }
    std::vector<std::pair<bool, float>> delivered;
    const auto handler = [&](DbgReplaySeq&, const ReplayFrameEvent& e) {
        delivered.emplace_back(e.isInitFrame, e.tratio);
    };
    // Starting delivers two events at once, the init frame and then the frame at time 0.
    seq.startPlayback(handler, 0);
    // 15 of the 30 up to the second sample gives the ratio 0.5.
    seq.updatePlayback(handler, 15);
    // This is far beyond the last sample at 60, so the last frame comes with ratio 0 and playback
    // is finished.
    seq.updatePlayback(handler, 500);
    EXPECT_EQ(delivered, (std::vector<std::pair<bool, float>>{{true, 0}, {false, 0}, {false, 0.5f}, {false, 0}}));
    EXPECT_TRUE(seq.hasFinished());
}
