// Before a villager is healed, trained, or put to take things apart: what it costs, how long it takes, what it brings.
// Whoever opens these windows starts the work when the player agrees.
#pragma once

#include "city/portraits/CityVillagerCard.h"
#include "core/Reflected.h"
#include "defs/CostSet.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class RecyclingDef;

class CityConfirmScreen : public TemplateModalScreen {
public:
    struct CreationParams : ScreenCreationParams {
        SGuid villager, building;
        City* city = nullptr;                                     // where his figure lives
        std::function<void(const std::string& recipe)> onConfirm; // the window is gone by then

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override { card.reset(); }

protected:
    virtual const char* header() const = 0;
    virtual const char* cardAnchor() const { return "worker_info_anchor"; }
    virtual std::int32_t futureHealth() const { return 0; }
    virtual void makeContent() = 0;   // once
    virtual void updateContent() = 0; // every frame: he gets hungry, or richer, meanwhile

    const VillagerPtr& villager() const { return _villager; }
    const SGuid& building() const { return params<CreationParams>().building; }
    void confirm(const std::string& recipe = {});
    static void setTime(const MovieClipPtr& clip, std::int64_t seconds);
    static bool hasItems(const CostSet& cost); // currencies left aside
    static void tellMissingItems(const CostSet& cost, const std::string& task);

    MovieClipPtr _window; // without its frame
    std::unique_ptr<Button> _button;

private:
    bool isPossible() const; // he lives, and the building stands

    VillagerPtr _villager;
    std::unique_ptr<CityVillagerCard> card;
};

class CityConfirmHealScreen : public CityConfirmScreen {
    SCREEN(CityConfirmHealScreen);

public:
    static std::shared_ptr<CityConfirmHealScreen> factory(City* city, const VillagerPtr& villager,
                                                          const SGuid& building, std::function<void()> onConfirm);

protected:
    const char* header() const override { return "healing_name"; }
    std::int32_t futureHealth() const override { return villager()->maxHealth; }
    void makeContent() override;
    void updateContent() override;
};

class CityConfirmTrainScreen : public CityConfirmScreen {
    SCREEN(CityConfirmTrainScreen);

public:
    static std::shared_ptr<CityConfirmTrainScreen> factory(City* city, const VillagerPtr& villager,
                                                           const SGuid& building, std::function<void()> onConfirm);

protected:
    const char* header() const override { return "training_name"; }
    void makeContent() override;
    void updateContent() override;
};

class CityConfirmRecyclingScreen : public CityConfirmScreen {
    SCREEN(CityConfirmRecyclingScreen);

public:
    static std::shared_ptr<CityConfirmRecyclingScreen>
    factory(City* city, const VillagerPtr& villager, const SGuid& building,
            std::function<void(const std::string& recipe)> onConfirm);

    void onUpdate(float dt) override;

protected:
    const char* header() const override { return "recycling_name"; }
    const char* cardAnchor() const override { return "worker_anchor0/card_anchor"; }
    void makeContent() override;
    void updateContent() override {}

private:
    enum class ScrollContent { RecyclingItem };

    void showRecipe(const MovieClipPtr& clip, const RecyclingDef& recipe);

    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
};

} // namespace ZOL
