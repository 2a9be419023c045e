#pragma once
#include "engine/draw/renderer.h"
#include "minigames/games/component_games/jessmor/JessmorEnter.h"
#include "minigames/kits/component/Relays.h"
#include "minigames/kits/component/shell/Managers.h"

namespace DezoroRevo::Jessmor {

class JessmorLevel_Ball;
class JessmorTrelmLevel;

struct JessmorLevelConfig {
    List<int> fragmentIndex;  // the keys of its parts, from the top down
};

struct JessmorColorPair {
    Color groundColor, wallHitColor, ballColor, lightColor;  // only the first is shown
};

// Names the two triggers of a hole: the one that the ball falls through, and the one around its mouth.
class JessmorLevel_Hole : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter> holeFallOnTriggerEnter, holeAreaOnTriggerEnter;
};

// One course, from where its ball stands to its hole.
class JessmorTrelmLevelPart : public TrelmMono {
public:
    enum class EState { Hide, Current, Next };

    int index = 0;  // -1: the background
    Ref<JessmorTrelmLevel> level;
    Ref<MeshRenderer> jessmorGround;                   // its origin is the hole
    Ref<MeshRenderer> jessmorGround2, jessmorGround3;  // the rim and the backing; either may be missing
    Ref<JessmorLevel_Ball> jessmorBall;
    Vector3 posStart, posEnd;  // local

    Vector3 start() const { return transform->TransformPoint(posStart); }
    Vector3 end() const { return transform->TransformPoint(posEnd); }
    Vector3 tee() const { return start() + transform->up() * 0.2f; }  // where the ball is put
    void SetState(EState state);
    void SetColor(EState state);
    void SyncColor();
    void Awake() override;

private:
    void OnFall(Ref<Collider> other);
    void OnAreaEnter(Ref<Collider> other);
    void OnAreaStay(Ref<Collider> other);
    void OnAreaExit(Ref<Collider> other);
    void OnRimEnter(const Collision& collision);
    void OnRimStay(const Collision& collision);
    void LetThroughFloor(Ref<Collider> ball, bool through) const;
    Vector3 FromRim(const JessmorLevel_Ball& ball) const;  // level

    Ref<Transform> rim_;   // of its hole
    Ref<Collider> floor_;  // around it
    bool isEnd = false;    // its hole was reached
};

// A column of parts, each with its start below the hole before, and the one ball.
class JessmorTrelmLevel : public TrelmLevel {
public:
    using Part = JessmorTrelmLevelPart;
    JessmorColorPair colorPair;
    JessmorLevelConfig levelConfig;
    List<Ref<Part>> levelParts;
    Ref<Part> bgPart;
    int partIndex = 0;
    Ref<JessmorLevel_Ball> ball;
    Color groundColor{0.64f, 0.25f, 0.1f}, groundEmissionColor{0.34f, 0.25f, 0.24f};  // of the current part

    Ref<Part> curPart() const { return partIndex >= 0 && partIndex < levelParts.count() ? levelParts[partIndex] : nullptr; }
    void Gen();
    Routine Init();
    void NextPart();
    void NextPartTransition() { StartRoutine(Holed()); }
    void SyncPartsView(bool fromGen);
    void ShowProgress(int partsDone) const;

private:
    Routine Holed();
    void PlaceBelow(const Part& part, const Part& above) const;

    float height = 10;  // from part to part
};

}
