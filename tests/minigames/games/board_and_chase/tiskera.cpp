#include "minigames/games/board_and_chase/tiskera/Panels.h"
#include "minigames/games/board_and_chase/tiskera/Pedestal.h"
#include "minigames/games/board_and_chase/tiskera/RingBehaviourLogic.h"
#include "minigames/games/board_and_chase/tiskera/Services.h"
#include "tests/minigames/games/GameTest.h"

using TiskeraTest = GameTest;

static std::set<std::string> GreyRings() {
    std::set<std::string> grey;
    for (auto& ring : FindAllComponents<Tiskera::Ring>())
        if (ring->skinnedMeshRenderer->material()->color() != ring->oldColor) grey.insert(ring->transform->parent()->name());
    return grey;
}

TEST_F(TiskeraTest, ARingStaysLockedUntilBothEndsAreDraggedOffIt) {
    tq::NativeHost host("Tiskera", 1);
    host.Touches(R"(0.5 tap Red/PedestalHead
                    1.5 tap Red/PedestalEnd
                    2.5 drag Red/Ring/DragBoxHead to Red/PedestalHead in 0.6
                    4 drag Red/Ring/DragBoxEnd to Red/PedestalEnd in 0.9)");
    for (double wait : {1.2, 2.6}) {
        host.RunFor(wait);
        EXPECT_THAT(GreyRings(), ElementsAre("Yellow"));
    }
    host.RunFor(1.5);
    EXPECT_THAT(GreyRings(), IsEmpty());
    EXPECT_EQ(Tiskera::RingBehaviourLogic::RingNumber, 3);
}

TEST_F(TiskeraTest, ATapOnAPinnedRingLocksNothing) {
    tq::NativeHost host("Tiskera", 3);
    host.Touches("0.5 tap Sky/PedestalEnd");
    host.RunFor(0.7);
    auto pinned = Find("Sky")->GetComponentInChildren<Tiskera::Ring>();
    EXPECT_TRUE(pinned->isStartSpring);
    EXPECT_EQ(pinned->EndPos(), pinned->end.restPos);
    for (auto& ring : FindAllComponents<Tiskera::Ring>()) EXPECT_THAT(ring->isLockDic, IsEmpty());
}

// Fast taps meet ends that are still running, and blockers that leave meanwhile.
TEST_F(TiskeraTest, NoMuddleOfTapsMakesALevelUnwinnable) {
    for (int seed = 1; seed <= 12; ++seed) {
        Restart(seed);
        tq::NativeHost host("Tiskera", 1 + seed % 3);
        host.RunFor(0.1);
        auto tap = [&](Ref<Tiskera::Pedestal> peg, double wait) {
            if (!peg->object->active() || !peg->GetComponent<CapsuleCollider>()->enabled()) return;
            peg->OnMouseDown();
            host.RunFor(wait);
        };
        auto rings = FindAllComponents<Tiskera::Ring>();
        for (int i = 0; i < 2 * rings.count(); ++i)
            tap(rings[Random::Range(0, rings.count())]->TipAt(Random::Range(0, 2) == 0).pedestal, Random::Range(0.05f, 0.3f));
        host.RunFor(1);

        std::erase_if(rings, [](auto& ring) { return !ring->object->active(); });
        for (auto& ring : rings)
            for (bool isHead : {true, false})
                for (int step = 0; step < 50 && ring->TipAt(isHead).dragBox->isDrag; ++step) ring->RingDragDeformUpdate(isHead, -0.008f);
        EXPECT_THAT(GreyRings(), IsEmpty()) << seed;
        std::ranges::sort(rings, std::greater(), [](auto& ring) { return ring->transform->position().y; });
        for (auto& ring : rings) tap(ring->head.pedestal, 0.45);
        EXPECT_THAT(host.results, ElementsAre(Won)) << seed;
    }
}

TEST_F(TiskeraTest, TheStoredRecordIsKept) {
    const std::pair<const char*, const char*> cases[] = {
        {"", R"({"gold":100,"score":0})"}, {R"({"gold": 7})", R"({"gold":7,"score":0})"}, {"{gol", "{gol"}};
    for (auto& [before, after] : cases) EXPECT_EQ(tq::NativeHost("Tiskera", 1, {.store = {{"25", before}}}).store->at("25"), after);
}

TEST_F(TiskeraTest, WhatNoLevelUses) {
    tq::NativeHost host("Tiskera", 1);
    auto events = host.entry->gameObj->AddComponent<Tiskera::EventCenter>();
    double sum = 0;
    Callback<void(Value)> add = [&](Value v) { sum += v.number(); };
    events->AddEventListener("coins", add);
    host.entry->gameObj->AddComponent<Tiskera::DelayManager>()->Delay(0.2f, [&] { events->EventTrigger("coins", 5); });
    host.RunFor(0.3);
    events->RemoveEventListener("coins", add);
    events->EventTrigger("coins", 1);
    EXPECT_EQ(sum, 5);

    auto panel = Tiskera::MainPanel::Instance();
    Tiskera::LevelController::Instance()->CurrentLevelNum = 7;
    panel->RefreshLevelTitle();
    EXPECT_EQ(panel->levelTitle->text(), "Level 7");
    panel->replayBtn->onClick();
    EXPECT_FALSE(panel);
    Tiskera::MainPanel::Instance()->returnBtn->onClick();
    EXPECT_EQ(host.messages.Last(), "Close");
}
