#pragma once
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"
#include "minigames/kits/shell_a/MergeGrid.h"

// The merge grid: numbered boards. Each merge gives the next run a tile to begin with.
namespace GastrelEnter {

class Box : public shella::MergeSlot {};
class LayoutBox : public MonoSingleton<LayoutBox, shella::MergeLayout> {};
class DragOnPic : public shella::MergeItem {};
class DelArea : public shella::RecycleAreaOf<EventKey> {};

class AirportManager : public shella::MergeGrid {
public:
    static inline Ref<AirportManager> Instance;

    void SaveAirInfo() override;
    void Awake() override;
    void OnDestroy() override;

protected:
    List<int>& Saved() const override { return AppData::instance().airIds; }
    void TellDrag(bool begins) const override;
    void OnMerged(int id) override;
};

void BuyBoard();  // a new one, from the allowance

}
