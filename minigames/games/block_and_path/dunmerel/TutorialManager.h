#pragma once
#include "minigames/games/block_and_path/dunmerel/BlockObj.h"

namespace Dunmerel {

// The first level's guide: a hand shows which block goes where, twice, and no other drop counts.
class TutorialManager : public kits::WithInstance<TutorialManager> {
public:
    Ref<SceneObject> handObject;
    List<Ref<SceneObject>> highLightTutorial8x10, highLightTutorial10x12;  // where the ghost stands in each step
    float smoothSpeed = 1;                                                 // the hand's, in seconds
    Ref<GridEffect> gridEffect;
    List<Ref<Button>> buttonsDisable;  // while it lasts, and while the board is cleared away

    Vector3 from, to, velocity;
    bool isUpdate = false;  // the hand moves
    int countTutorial = 0;
    Ref<BlockObj> blockObj;
    List<Ref<BlockObj>> blockObjs;
    List<Vector3> positionTo;
    Tween timerTipHandler;

    void Update() override;
    void VisibleButton(bool interactable);
    void ActiveHandMove(float wait);
    void CancleHandMove();
    void Reset();
    int CountTutorial() const { return countTutorial; }
    void CountTutorial(int step) { countTutorial = step; }
    void Forget();                                           // for a game from the start
    bool Teaches(Ref<SceneObject> block, int column) const;  // this drop

private:
    void ShowStep();
};

}
