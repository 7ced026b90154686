// The page of one component of a card, a weapon or a piece of armor: what it does, and, while it can get better, which
// part that takes, what the part is made of, and where all of that is found. Opens above the page of the thing.
#pragma once

#include "cards/gear/GadgetEquipDocument.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class PartsNeededPanel;

class GadgetEquipScreen : public BaseScreen {
    SCREEN(GadgetEquipScreen);

public:
    // Null without a document.
    static std::shared_ptr<GadgetEquipScreen> factory(std::shared_ptr<GadgetEquipDocument> document);
    GadgetEquipScreen();
    ~GadgetEquipScreen() override;

    struct Params : ScreenCreationParams {
        std::shared_ptr<GadgetEquipDocument> document;
    };

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onTutorialEvent(const ASObject& data) override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;

    ItemSources::Flavour flavour() const { return _document->flavour; }
    void craft(const std::string& item);
    // After a part was opened or closed; scrolls to that place.
    void layOutParts(float scrollTo);

private:
    void updateContents();
    void addInfoPanel();
    void equip();

    std::shared_ptr<GadgetEquipDocument> _document;
    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<Button> _buttonEquip;
    std::unique_ptr<PartsNeededPanel> _parts;
    float _infoHeight = 0;
};

} // namespace ZOL
