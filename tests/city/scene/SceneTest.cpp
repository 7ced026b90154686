// A new player's city as it is seen: everything of its layout stands, its people go about and do what the city wants of
// them, and nothing of it is left when it closes.
#include "city/activities/DefendEventActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/scene/CityDynamicPlane.h"
#include "city/scene/GateUnit.h"
#include "platform/gestures/Gestures.h"
#include "tests/city/scene/SceneFixture.h"

TEST_F(SceneTest, PeopleWalkBetweenTheirBuildings) {
    const auto countRoots = [] { // the particles' stays for the next scene
        return std::ranges::count_if(engine::Scene::roots(),
                                     [](const auto& root) { return root->name != "particles"; });
    };
    const auto before = countRoots();
    openScene();
    for (const auto& [id, record] : city->cityDef.units)
        EXPECT_TRUE(scene->getUnitOfType<CityUnit>(record->unitGUID)) << record->unitType->type;
    ASSERT_EQ(scene->villagers.size(), city->villagers.size());

    pass(1);
    show("city.png");
    std::vector<engine::Vector3> places;
    for (const auto& villager : scene->villagers) places.push_back(villager->localPosition);
    pass(10);
    int walked = 0;
    for (std::size_t i = 0; i < places.size(); i++) {
        const engine::Vector3& place = scene->villagers[i]->localPosition;
        walked += (place - places[i]).length() > 1;
        const std::uint8_t tile = scene->grid.getWorldPosNodeFlags(place, CityGridFlags::All);
        const bool isWall = (tile & CityGridFlags::Building) && !(tile & CityGridFlags::Path);
        EXPECT_FALSE(isWall) << "at " << place.x << ", " << place.z;
    }
    EXPECT_GT(walked, 2);
    show("city_later.png");

    scene = nullptr;
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(countRoots(), before);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(SceneTest, WhoIsShownIsChosenInTheMiddleOfTheScreen) {
    openScene();
    pass(1);
    for (const char* type : {"generator", "farm"}) {
        CityUnit& unit = *scene->getUnitByType(type, false);
        Vector3 chosenAt;
        const auto key = scene->onUnitSelected.add([&](CityUnit* chosen) {
            EXPECT_EQ(chosen, &unit);
            chosenAt = GameCamera::instance()->worldToScreenPoint(unit.worldPosition);
        });
        scene->show(unit.unitGUID);
        scene->onUnitSelected.remove(key);
        EXPECT_NEAR(chosenAt.x, 135, 20) << type;
        EXPECT_NEAR(chosenAt.y, 240, 20) << type;
    }
}

TEST_F(SceneTest, TheWholeCityGrowsAndShrinksWithItsGround) {
    openScene();
    const auto isWhole = [&](float scale) {
        return std::ranges::all_of(scene->buildings, [scale](const auto& building) {
            return (building->worldPosition - building->localPosition * scale).length() < 0.001f;
        });
    };
    EXPECT_TRUE(isWhole(1));
    GameCamera::instance()->onPanTargetScaleChanged(0.5f);
    EXPECT_TRUE(isWhole(0.5f));
}

TEST_F(SceneTest, ANewBuildingStandsWhereItIsPut) {
    openScene();
    const CityUnitDef& lookout = *CityDefs::instance()->getUnitDef("lookout", 0);
    const CityUnit& hall = *scene->getUnitByType("hall", false);
    const auto build = [&](int x, int z) {
        std::vector<SGuid> guids;
        CityUnit* preview = scene->buildUnit(guids, lookout, x, z, false);
        EXPECT_TRUE(preview && scene->isMoving());
        return std::pair{engine::Ref<CityUnit>(preview), guids};
    };

    const auto [cancelled, unused] = build(hall.x, hall.z); // taken: beside it
    EXPECT_TRUE(scene->canPlaceUnitAtPos(*cancelled));
    scene->cancelMoveUnit(true);
    EXPECT_FALSE(cancelled);
    EXPECT_EQ(scene->getUnitByType("lookout", true), nullptr);

    const CityUnit& pump = *scene->getUnitByType("pump", false);
    const auto [clear, unusedToo] = build(pump.x + 3, pump.z - 3); // free, but it would hide the pump
    pass(1);
    const Vector3 middle = GameCamera::instance()->worldToScreenPoint(pump.worldPosition + Vector3(0, 1, 0));
    EXPECT_EQ(scene->getUnitAtScreen({middle.x, middle.y}, gestures::Gesture::State::Started, CityUnit::kUnitGroup_None,
                                     true),
              &pump);
    scene->cancelMoveUnit(true);

    const auto [built, guids] = build(hall.x, hall.z);
    built->setPosition(hall.x, hall.z);
    scene->placeUnit(*built, guids); // refused
    talk();
    EXPECT_EQ(scene->getUnitByType("lookout", false), nullptr);
    EXPECT_TRUE(city->cityDef.findUnits("lookout").empty());
    built->setPosition(6, 9);
    scene->placeUnit(*built, guids);
    talk();
    ASSERT_EQ(city->cityDef.findUnits("lookout").size(), 1U);
    EXPECT_FALSE(scene->isMoving());
    EXPECT_FALSE(scene->gridPositionEmpty(6, 9, 7, 10, nullptr, {}));
    pass(1);
    const auto shows = [&](const char* type, const char* part) {
        return scene->getUnitByType(type, false)->unitModels->find(part)->isActive();
    };
    EXPECT_TRUE(shows("lookout", "Scaffold") && !shows("lookout", "LivedIn"));
    EXPECT_TRUE(shows("hall", "LivedIn") && !shows("hall", "Scaffold"));
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

// The drag that picks it up has already moved the view.
TEST_F(SceneTest, TheViewRestsWhereABuildingIsPutDown) {
    openScene();
    GameCamera& camera = *GameCamera::instance();
    using State = gestures::Gesture::State;
    const auto drag = [&](State state, float from, float to) {
        gestures::Finger finger;
        finger.startPosition = {135, 200}, finger.previousPosition = {135, from}, finger.position = {135, to};
        gestures::DragGesture gesture;
        gesture.state = state;
        gesture.fingers = {finger};
        camera.onDrag(gesture);
        frame(0.02);
    };
    drag(State::Started, 200, 200);
    drag(State::InProgress, 200, 230);
    camera.setInputBlock(true);
    const engine::Vector2 place = camera.getPanPosition();
    drag(State::Ended, 230, 230);
    camera.setInputBlock(false);
    pass(1);
    EXPECT_NEAR((camera.getPanPosition() - place).length(), 0, 0.01f);
}

// The ground of both is wide, and much of what stands there is low.
TEST_F(SceneTest, WhatIsSeenBehindTheHallOrTheFarmIsTouched) {
    openScene();
    std::vector<SGuid> guids;
    CityUnit& lookout = *scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("lookout", 0), 0, 0, true);
    const auto touched = [&](const Vector3& place) {
        const Vector3 at = GameCamera::instance()->worldToScreenPoint(place);
        return scene->getUnitAtScreen({at.x, at.y}, gestures::Gesture::State::Started, CityUnit::kUnitGroup_None,
                                      false);
    };
    struct Case {
        const char* type;
        std::vector<Vector3> parts;
    };
    for (const Case& c : {Case{"hall", {{0, 3, 0}, {-2.5f, 1, 0}, {2.5f, 1, 0}}},
                          Case{"farm", {{-1.5f, 1.5f, 1.5f}, {2.3f, 1, 1.5f}, {0, 0.1f, -1.5f}}}}) {
        const CityUnit& front = *scene->getUnitByType(c.type, false);
        lookout.setPosition(front.x - 3, front.z);
        pass(1);
        EXPECT_EQ(touched(lookout.worldPosition + Vector3(1, 1, 0.5f)), &lookout) << "its legs behind the " << c.type;
        for (const Vector3& part : c.parts)
            EXPECT_EQ(touched(front.worldPosition + part), &front)
                << c.type << " at " << part.x << ", " << part.y << ", " << part.z;
    }
}

TEST_F(SceneTest, TheDeadStayOutside) {
    openScene();
    std::vector<const CityUnit*> dead;
    for (int i = 0; i < 8; i++) dead.push_back(scene->addZombie(nullptr, i, false, false));
    int inside = 0;
    for (int second = 0; second < 20; second++) {
        pass(1);
        for (const CityUnit* one : dead) {
            const std::uint8_t tile = scene->grid.getWorldPosNodeFlags(one->localPosition, CityGridFlags::All);
            inside += !(tile & (CityGridFlags::ZombieSpawn | CityGridFlags::ZombieMove));
        }
    }
    EXPECT_EQ(inside, 0);
}

TEST_F(SceneTest, WhoIsHiredWalksIn) {
    openScene();
    const auto arrivals = city->findActivityOfType<VillagerGenActivity>();
    const VillagerPtr newcomer = arrivals->genVillagers.front();
    GateUnit& gate = *scene->getGateUnit();
    const auto waiting = [&] {
        return std::ranges::count_if(gate.getVillagerQueue(), [](auto& u) { return bool(u); });
    };
    EXPECT_EQ(waiting(), std::ssize(arrivals->genVillagers));
    const engine::Ref<VillagerUnit> figure = scene->getUnitOfType<VillagerUnit>(newcomer->id);
    ASSERT_TRUE(figure && !figure->isHired());

    ASSERT_TRUE(arrivals->hireVillager(scene.get(), newcomer, true));
    talk();
    EXPECT_EQ(waiting(), std::ssize(arrivals->genVillagers));
    ASSERT_EQ(scene->getUnitOfType<VillagerUnit>(newcomer->id), figure);
    EXPECT_TRUE(figure->isHired());

    // The gate stays open for him, also when he gets work while he runs.
    ASSERT_TRUE(passUntil(10, [&] { return figure->hasTarget(); }));
    EXPECT_TRUE(city->assignVillager(newcomer->id, unitID("farm"), false, true));
    pass(0.2);
    EXPECT_EQ(gate.openRequestCount, 1);
    EXPECT_FALSE(figure->isInsideGate());
    EXPECT_TRUE(passUntil(60, [&] { return figure->isInsideGate(); }));
    EXPECT_EQ(gate.openRequestCount, 0);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(SceneTest, AScavengerLeavesAndWaitsAtTheLookoutWhenHeIsBack) {
    openScene();
    std::vector<SGuid> guids;
    CityUnit* lookout = scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("lookout", 0), 8, 9, false);
    scene->placeUnit(*lookout, guids); // on the server, too, which lets nobody out without one
    talk();
    setTime(now() + lookout->unitDef->buildTime + 1);
    city->update(now());
    talk();

    const VillagerPtr scout = villager("v4");
    const auto& places = CityDefs::instance()->scavengeLocations;
    ASSERT_TRUE(city->beginScavenging(scout->id, places[places.keys()[0]]));
    auto* figure = scene->getUnitOfType<VillagerUnit>(scout->id);
    EXPECT_TRUE(passUntil(120, [&] { return figure->isOutOfCity(); }));
    setTime(figure->getScavengeActivity()->getFinishTimeSecs() + 1);
    city->update(now());
    talk();
    EXPECT_TRUE(passUntil(120, [&] { return figure->canVisuallyCollectScavenging(); }));
    EXPECT_FALSE(figure->isOutOfCity());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(SceneTest, PeopleFleeFromAnAttack) {
    const ObjectRef all = record();
    for (const Value& activity : *all->get("activities").array()) {
        if (activity.object()->get("t").ToString() != "defend_evt") continue;
        activity.object()->put("ste", 2); // it has begun
        activity.object()->put("eID", "raid");
        activity.object()->put("otcs", Json::decode(R"([{"v": {"v1": 2}}])"));
    }
    open(all);
    openScene();
    pass(3);
    const auto attack = city->findActivityOfType<DefendEventActivity>();
    const auto playing = [this](const char* category) {
        return std::ranges::count_if(scene->villagers, [&](const auto& figure) {
            return figure->sequence() && figure->sequence()->def->category == category;
        });
    };
    attack->beginOutcomeDefendEvent();
    EXPECT_EQ(playing("RaidHurt"), 1);
    EXPECT_EQ(playing("RaidFlee"), 4);
    pass(40);
    EXPECT_GE(playing("RaidHurt") + playing("RaidFlee"), 3) << "as long as the city is plundered";
    EXPECT_TRUE(scene->getUnitByType("looter", true));
    attack->finishDefendEvent();
    EXPECT_EQ(playing("RaidHurt") + playing("RaidFlee"), 0);
    pass(20);
    EXPECT_FALSE(scene->getUnitByType("looter", true));
}

TEST_F(SceneTest, WhoCallsForHelpWaitsAtTheRadio) {
    const auto radio = std::make_shared<UserCityDef::Unit>();
    radio->unitGUID = unitID("radio");
    radio->unitType = CityDefs::instance()->getUnitDef("radio", 0);
    radio->x = 4;
    radio->z = -12;
    city->cityDef.units.put(radio->unitGUID, radio);
    const auto relief = std::make_shared<ReliefActivity>();
    relief->unitGUID = radio->unitGUID;
    const auto event = std::make_shared<ReliefEvent>();
    event->name = "convoy";
    const auto caller = [this] { return scene->getUnitByType("trader", true); };
    openScene();

    city->dispatchEvent(ReliefActivityEvent(CityEvent::ACTIVITY_RELIEF_START, relief, event));
    pass(2);
    ASSERT_TRUE(caller());
    EXPECT_LT((caller()->localPosition - scene->getUnit(radio->unitGUID)->localPosition).length(), 4);
    city->dispatchEvent(ReliefActivityEvent(CityEvent::ACTIVITY_RELIEF_END, relief, event));
    EXPECT_TRUE(passUntil(60, [&] { return !caller(); }));
}

// On its ground, or where a tall one is seen; on free ground he gives up his post.
TEST_F(SceneTest, WhoIsDroppedOnABuildingWorksThere) {
    openScene();
    auto* farm = dynamic_cast<BuildingUnit*>(scene->getUnitByType("farm", false));
    auto* pump = dynamic_cast<BuildingUnit*>(scene->getUnitByType("pump", false));
    const engine::Vector3 beside = farm->localPosition + engine::Vector3{6, 0, 0};
    GameCamera::instance()->setPanPosition({beside.x, beside.z});
    using Phase = gestures::Touch::Phase;
    const auto touch = [this](Phase phase, const engine::Vector3& place) {
        const engine::Vector3 at = GameCamera::instance()->worldToScreenPoint(place + engine::Vector3{0, 0.5f, 0});
        gestures::Gestures::touch({0, phase, {at.x, at.y}});
        frame(0.1);
    };
    engine::Ref<VillagerUnit> held = scene->villagers.front();
    const auto drop = [&](const engine::Vector3& place) {
        held->setPosition(beside);
        frame(0.1);
        touch(Phase::Down, beside);
        held = dynamic_cast<VillagerUnit*>(scene->getMoveTarget()); // others may pass by
        ASSERT_TRUE(held);
        pass(1);
        ASSERT_TRUE(scene->isMoving());
        show("dragged.png");
        for (const float share : {0.1f, 0.3f}) touch(Phase::Move, beside + (place - beside) * share);
        const engine::Vector3 at = GameCamera::instance()->worldToScreenPoint(place + engine::Vector3{0, 0.5f, 0});
        gestures::Gestures::touch({0, Phase::Move, {at.x, at.y}}); // the rest of the way lies in one long frame
        touch(Phase::Up, place);
        EXPECT_FALSE(scene->isMoving());
        talk();
    };
    drop(farm->localPosition);
    EXPECT_TRUE(held->villager->unit == farm->unitGUID);
    EXPECT_EQ(farm->villagers.size(), 1U);
    constexpr float kTank = 3;
    drop(pump->localPosition + engine::Vector3{0, kTank, 0});
    EXPECT_TRUE(held->villager->unit == pump->unitGUID);
    drop({-1, 0, -1}); // on the road
    EXPECT_FALSE(held->villager->unit);
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

TEST_F(SceneTest, WhatTakesSomebodyIsOutlinedWhileHeIsCarried) {
    openScene();
    std::vector<SGuid> guids;
    CityUnit* unfinished = scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("pump", 0), 8, 9, false);
    scene->placeUnit(*unfinished, guids);
    talk();
    ASSERT_TRUE(city->unitIsConstructing(unfinished->unitGUID));
    scene->beginMoveUnit(*scene->villagers.front(), false, false, false);
    for (const auto& building : scene->buildings) {
        const engine::SceneObject* outline = building->unitObj->find("Grid");
        EXPECT_EQ(outline && outline->isActive(), building->unitDef->maxVillagers > 0 && building != unfinished)
            << building->unitDef->id;
    }
}

// A building that can be moved keeps the finger that touches it, whoever stands there.
TEST_F(SceneTest, WhoWaitsBeforeTheChosenGateIsLifted) {
    openScene();
    using Phase = gestures::Touch::Phase;
    const auto heldAt = [this](const CityUnit& chosen, const CityUnit& person) {
        scene->show(chosen.unitGUID);
        frame(0.1);
        const Vector3 head = GameCamera::instance()->worldToScreenPoint(person.worldPosition + Vector3(0, 1.4f, 0));
        gestures::Gestures::touch({0, Phase::Down, {head.x, head.y}});
        frame(0.1);
        const CityUnit* held = scene->getMoveTarget();
        gestures::Gestures::touch({0, Phase::Up, {head.x, head.y}});
        frame(0.1);
        return held;
    };
    const GateUnit& gate = *scene->getGateUnit();
    for (const CityUnitRef& waiting : gate.getVillagerQueue()) {
        const CityUnit* held = waiting ? heldAt(gate, *waiting) : nullptr;
        EXPECT_TRUE(!waiting || (held && held->isVillager())); // perhaps the next one, who stands before him
    }
    const CityUnit& pump = *scene->getUnitByType("pump", false);
    CityUnit& passer = *scene->villagers.front();
    passer.setPosition(pump.localPosition + Vector3(0, 0, -2));
    EXPECT_EQ(heldAt(pump, passer), &pump);
}

TEST_F(SceneTest, ABuildingThatIsMovedLeavesItsPlace) {
    openScene();
    const engine::Ref<CityUnit> pump = scene->getUnitByType("pump", false);
    std::vector<bool> standsElsewhere;
    scene->onMoveUnitEnd.add([&](CityUnit*, bool isElsewhere) { standsElsewhere.push_back(isElsewhere); });
    const auto expectOneMap = [&] {
        for (int z = scene->grid.zMin; z < scene->grid.zMax; z++)
            for (int x = scene->grid.xMin; x < scene->grid.xMax; x++)
                EXPECT_EQ(scene->gridPositionEmpty(x, z, x + 1, z + 1, nullptr, {}),
                          scene->grid.areaIsEmpty(x, z, x + 1, z + 1))
                    << x << ", " << z;
    };
    const CityUnitDef& def = *pump->unitDef;
    const int home = pump->x, row = pump->z;
    const auto isFree = [&](int way) {
        return scene->gridPositionEmpty(home + way, row, home + way + def.gridWidth, row + def.gridLength, nullptr,
                                        pump->unitGUID);
    };
    const int way = isFree(4) ? 4 : -4;
    ASSERT_TRUE(isFree(way));

    using Phase = gestures::Touch::Phase;
    const auto touch = [this](Phase phase, const engine::Vector3& place) {
        const engine::Vector3 at = GameCamera::instance()->worldToScreenPoint(place);
        gestures::Gestures::touch({0, phase, {at.x, at.y}});
        frame(0.1);
    };
    const engine::Vector3 middle = pump->worldPosition + engine::Vector3{0, 1, 0};
    GameCamera::instance()->setPanPosition({middle.x, middle.z});
    frame(0.1);
    expectOneMap();
    for (const bool isCancelled : {true, false}) {
        touch(Phase::Down, middle);
        EXPECT_EQ(scene->getMoveTarget(), pump);
        pass(3);
        ASSERT_TRUE(scene->isMoving());
        for (int step = 1; step <= 4; step++) touch(Phase::Move, middle + engine::Vector3{float(way * step) / 4, 0, 0});
        if (isCancelled) scene->cancelMoveUnit(true);
        touch(Phase::Up, middle + engine::Vector3{float(way), 0, 0});
        expectOneMap();
        ASSERT_FALSE(standsElsewhere.empty());
        EXPECT_EQ(standsElsewhere.back(), !isCancelled);
        EXPECT_EQ(pump->x != home, !isCancelled);
    }
}

// A thumb that holds the phone may touch the glass, too, and who places a house pinches around it.
TEST_F(SceneTest, WhatOneFingerHasLiftedNoOtherMoves) {
    openScene();
    using Phase = gestures::Touch::Phase;
    const auto touch = [this](int finger, Phase phase, const engine::Vector2& at) {
        gestures::Gestures::touch({finger, phase, at});
        frame(0.1);
    };
    const engine::Vector2 middle{135, 240}, beside{200, 300}, farther{230, 330};
    const engine::Ref<CityUnit> pump = scene->getUnitByType("pump", false);
    for (const bool isNew : {false, true}) {
        std::vector<SGuid> guids;
        const engine::Ref<CityUnit> unit =
            isNew ? scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("house", 0), 6, 8, false) : pump.get();
        pass(1);
        GameCamera::instance()->setPanPosition({unit->worldPosition.x, unit->worldPosition.z});
        frame(0.1);
        const int x = unit->x, z = unit->z;
        touch(0, Phase::Down, middle);
        pass(1);
        ASSERT_TRUE(scene->isMoving());
        touch(1, Phase::Down, beside);
        touch(1, Phase::Move, farther);
        touch(0, Phase::Up, middle);
        touch(1, Phase::Up, farther);
        EXPECT_EQ(std::pair(unit->x, unit->z), std::pair(x, z)) << isNew;
        EXPECT_EQ(scene->isMoving(), isNew);
    }
}

TEST_F(SceneTest, TheViewStaysWhileANewHouseIsDragged) {
    openScene();
    std::vector<SGuid> guids;
    const engine::Ref<CityUnit> house =
        scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("house", 0), 6, 8, false);
    pass(1);
    GameCamera& camera = *GameCamera::instance();
    camera.setPanPosition({house->worldPosition.x, house->worldPosition.z});
    frame(0.1);
    const engine::Vector2 view = camera.getPanPosition();
    const int x = house->x, z = house->z;
    using Phase = gestures::Touch::Phase;
    for (const auto& [phase, at] : {std::pair{Phase::Down, 240.0f}, {Phase::Move, 270.0f}, {Phase::Up, 270.0f}}) {
        gestures::Gestures::touch({0, phase, {135, at}});
        pass(0.5);
    }
    EXPECT_NEAR((camera.getPanPosition() - view).length(), 0, 0.01f);
    EXPECT_NE(std::pair(house->x, house->z), std::pair(x, z));

    // The game goes away while he has it under the finger; then he looks for another place.
    const engine::Vector3 at = camera.worldToScreenPoint(house->worldPosition);
    for (const Phase phase : {Phase::Down, Phase::Cancel}) {
        gestures::Gestures::touch({0, phase, {at.x, at.y}});
        pass(0.5);
    }
    for (const auto& [phase, across] : {std::pair{Phase::Down, 40.0f}, {Phase::Move, 80.0f}, {Phase::Up, 80.0f}}) {
        gestures::Gestures::touch({0, phase, {across, 100}});
        pass(0.5);
    }
    EXPECT_GT((camera.getPanPosition() - view).length(), 0.5f);
}

TEST_F(SceneTest, WhoStandsAtABuildingMovesWithIt) {
    openScene();
    const engine::Ref<CityUnit> hall = scene->getUnitByType("hall", false),
                                warden = scene->getUnitByType("warden", true);
    ASSERT_TRUE(hall && warden);
    const engine::Vector3 place = warden->localPosition - hall->localPosition;
    for (const int way : {1, 2}) {
        hall->beginMove();
        hall->setPosition(hall->x + way, hall->z);
        hall->onMovePosition();
        hall->endMove();
        pass(1);
        EXPECT_LT((warden->localPosition - hall->localPosition - place).length(), 0.1) << way;
    }
}

TEST_F(SceneTest, InAFullBuildingTheWeakestMakesRoom) {
    openScene();
    auto* farm = dynamic_cast<BuildingUnit*>(scene->getUnitByType("farm", false));
    EXPECT_FALSE(scene->getBuildingVillagerReplacement(*farm));
    VillagerPtr weakest;
    for (const auto& [id, villager] : city->villagers) {
        if (int(farm->villagers.size()) == farm->unitDef->maxVillagers) break;
        if (!city->assignVillager(id, farm->unitGUID, false, true)) continue;
        const auto use = [farm](const VillagerPtr& one) { return one->getTotalBuildingStats(farm->unitDef); };
        if (!weakest || use(villager) < use(weakest)) weakest = villager;
    }
    ASSERT_EQ(int(farm->villagers.size()), farm->unitDef->maxVillagers);
    EXPECT_EQ(scene->getBuildingVillagerReplacement(*farm), weakest);
}

TEST_F(SceneTest, APlaneMarksAllBuildingsThatTakeVillagers) {
    openScene();
    CityDynamicPlane plane("Assign Plane");
    plane.setMaterial(*engine::Resources::load<engine::Material>("Materials/CitySim/City/CityGrid"));
    engine::SceneObject* const ground = engine::SceneObject::create("ground");
    plane.setParent(ground);
    plane.init();
    plane.updateStateAssign(*scene);
    std::size_t corners = 0;
    for (const auto& building : scene->buildings)
        if (const CityUnitDef& def = *building->unitDef; def.maxVillagers > 0)
            corners += std::size_t((def.gridWidth + 1) * (def.gridLength + 1));
    plane.buildMesh();
    EXPECT_GT(corners, 0);
    EXPECT_EQ(ground->getBelow<engine::MeshHolder>()->mesh->vertices().size(), corners);
    plane.fadeOutDispose();
    plane.destroy();
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
