#pragma once
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/games/line_drawing/plenmark/Cutters.h"
#include "minigames/games/line_drawing/plenmark/DrawLine.h"
#include "minigames/games/line_drawing/plenmark/SheepMgr.h"
#include "minigames/kits/small/NamedActions.h"

namespace Plenmark {

// The root of a level: from the line to the cut, the sheep's way and the end.
class BrixScene : public Component {
public:
    Ref<CutMultiplePartsConcave> _cut;
    Ref<SheepMgr> Sheep;
    float SheepSpeed = 1.5f;
    Ref<DrawLine> Draw;
    float TimeLimit = 10;  // for the sheep, from the cut on
    Ref<Template> PrefabTxtTimer, PrefabLastLine, PrefabDirLight;
    Ref<SceneObject> PrefabFinger;  // shows the first level's line; it stands in the level
    Ref<AudioClip> CutMesh, SheepDown;

    void Awake() override;
    void Start() override;
    void Update() override;
    void Init(int levelId, const kits::ActionTable&);
    bool Cut(List<Vector3> points);  // from the first to the second; false: the block is whole
    void ResetGuide();
    void Over(bool succ);
    void TimeOver();
    void Restart();

private:
    void Begin();
    Routine ShowGuide();
    Routine StartSheep();
    Routine OverAfterPause(bool succ);
    void Play(Ref<AudioClip> clip);

    bool sheepRuns_ = false;
    float elapsed_ = 0;
    double startTime_ = 0;
    Ref<SceneObject> guide_;  // none but on level 1
    Ref<Text> timer_;
    Ref<AudioSource> audio_;
};

// Lays out the countdown for the screen's height.
class UiMgr : public Component {
public:
    Ref<Text> TxtTimer;
    Ref<Camera> UICamera;

    void Awake() override;
    void Start() override;
};

class GuideMgr : public Component {};

}
