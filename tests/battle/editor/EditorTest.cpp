// What touches in the editor make of a map. Its panels aren't there: buttons are called by what they do.
#include "battle/editor/BattleEditor.h"

#include "battle/units/BattleWaveDef.h"
#include "tests/battle/GameBattle.h"
#include "tests/render/World.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;
using ZOL::EditorPainting, ZOL::EditState;

namespace {

class EditorTest : public ZOL::World, public ZOL::BattleEditorHost {
protected:
    EditorTest() {
        const DataSetRef game = gamebattle::data(), used = ZOL::DataDefs::data();
        used->unitDefs = game->unitDefs;
        used->battleDefs = game->battleDefs;
        used->cardDefs = game->cardDefs;
        used->itemDefs = game->itemDefs;
        driver = std::make_unique<ZOL::Battle>();
        _initNewBattleDef();
        _updateBattleDef();
        driver->setEditMode(true);
        editor = std::make_shared<ZOL::BattleEditor>(*this, nullptr);
    }
    ~EditorTest() override {
        editor = nullptr;
        driver = nullptr;
        ZOL::DataDefs::reset();
    }

    ZOL::Battle* getBattle() const override { return driver.get(); }
    ZOL::BattleLoader& battleLoader() override { return loader; }
    const Text& battlePreset() const override { return preset; }
    BattleDef& battleDef() override { return *def; }
    void _initNewBattleDef() override {
        def = std::make_unique<BattleDef>();
        wave().setGridSize(18, 30);
    }
    void _applyPreset(std::shared_ptr<const BattleData>) override {}
    void _updateBattleDef() override { driver->setBattleDef(*def, nullptr); }
    void _setSetupWave(int) override {}
    int setupWave() const override { return 0; }
    void _setupBattleMapEnv(const Text&) override {}
    void _setupBattleCamera(int, int) override {}
    void _setScreenMode(ScreenMode) override {}
    void _showLoadingUI(bool, const std::optional<std::string>&) override {}
    ZOL::BattleLoader::BTreeIDs treesOfBattle() const override { return {}; }
    void playPreset(const std::string&) override {}

    BattleWaveDef& wave() { return *def->getWave(0); }
    void touch(float x, float z) { editor->_checkEditTapInput({x, 0, z}); }
    void drag(float x, float z, float toX, float toZ) {
        editor->_onEditInputDragBegin({x, 0, z});
        editor->_onEditInputDragging({toX, 0, toZ});
        editor->_onEditInputDragEnd({toX, 0, toZ});
    }
    // The cells of a layer that aren't 0: "x,z x,z".
    std::string painted(const BattleMapDef::Layer& layer) {
        std::string cells;
        for (std::size_t i = 0; i < layer.size(); i++)
            if (layer[i]) cells += std::to_string(i % 18) + "," + std::to_string(i / 18) + " ";
        return cells;
    }

    std::unique_ptr<ZOL::Battle> driver;
    std::unique_ptr<BattleDef> def;
    ZOL::BattleLoader loader{ZOL::DataDefs::data()};
    Text preset;
    std::shared_ptr<ZOL::BattleEditor> editor;
};

} // namespace

TEST_F(EditorTest, PaintsWithBrushesOfAnySize) {
    editor->painting.pathBtnPressed();
    editor->painting.pathTypePressed(EditorPainting::kPathEditMode_Terrain);
    editor->_incrSettingsValue("terheight", 2);
    editor->_incrSettingsValue("brush", 1); // two cells
    touch(10.5f, 10.5f);
    EXPECT_EQ(painted(wave()._mapDef->_terHeight), "10,9 11,9 10,10 11,10 ");
    editor->painting.clearModeBtnPressed();
    touch(10.5f, 10.5f);
    EXPECT_EQ(painted(wave()._mapDef->_terHeight), "");
    editor->painting.clearModeBtnPressed();
    editor->_incrSettingsValue("brush", -5); // none
    touch(10.5f, 10.5f);
    EXPECT_EQ(painted(wave()._mapDef->_terHeight), "");
}

TEST_F(EditorTest, DrawsLinesWithoutGapsAndStopsAtTheEdge) {
    editor->painting.pathBtnPressed();
    drag(14.5f, 3.5f, 25, 3.5f);
    EXPECT_EQ(painted(wave()._mapDef->_gridFlags), "14,3 15,3 16,3 17,3 ");
    // A ramp takes the blocker's place, one cell at a time.
    editor->painting.pathTypePressed(EditorPainting::kPathEditMode_Ramp);
    editor->_incrSettingsValue("brush", 4);
    touch(15.5f, 3.5f);
    EXPECT_EQ(painted(wave()._mapDef->_gridFlags), "14,3 16,3 17,3 ");
    EXPECT_EQ(painted(wave()._mapDef->_gridFlags2), "15,3 ");
}

TEST_F(EditorTest, NumbersZonesInTheOrderOfTouches) {
    editor->painting.pathBtnPressed();
    editor->painting.pathTypePressed(EditorPainting::kPathEditMode_Zone);
    for (const auto& [step, x] : {std::pair(2, 3.5f), std::pair(3, 6.5f)}) { // zones 2 and 5
        editor->_incrSettingsValue("pzone", step);
        touch(x, 5.5f);
    }
    editor->painting._reOrderZoneBtnPressed();
    EXPECT_EQ(editor->editState(), EditState::PathZoneReorder);
    touch(6.5f, 5.5f); // 5 becomes 0
    touch(6.5f, 5.5f); // isn't asked for any more
    touch(0.5f, 0.5f); // 0 becomes 1, and so 2 stays
    EXPECT_EQ(editor->editState(), EditState::Path);
    const auto zoneAt = [this](int x) { return int(wave()._mapDef->_pathZones[std::size_t(x + 5 * 18)]); };
    EXPECT_EQ(zoneAt(6), 0);
    EXPECT_EQ(zoneAt(0), 1);
    EXPECT_EQ(zoneAt(3), 2);
}

TEST_F(EditorTest, MovesSquadsAndTakesThemFromTheMap) {
    wave().addSquadDef(5, 5, 2).addSquadUnits("tower", 1);
    editor->_updateBattleDef();
    drag(5.4f, 5.6f, 9.4f, 8.6f);
    ASSERT_EQ(wave()._squads.size(), 1u);
    EXPECT_EQ(wave()._squads[0]->_posX, 9);
    EXPECT_EQ(wave()._squads[0]->_posY, 8);
    EXPECT_TRUE(editor->squads.hasSelection());
    drag(9.4f, 8.6f, -6, 8.6f);
    EXPECT_TRUE(wave()._squads.empty());
    EXPECT_FALSE(editor->squads.hasSelection());
}
