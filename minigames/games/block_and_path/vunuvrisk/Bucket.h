#pragma once
#include "minigames/games/block_and_path/vunuvrisk/Doors.h"

namespace VuNuvrisk {

// The bucket's inside: counts the balls that arrive, and decides the level. The bucket itself is its parent.
class FillTrigger : public Component {
public:
    int fillNum = 40;  // what it holds; the drain takes the rest
    Ref<TextMesh> numTxt;
    int m_count = 0;                               // those that have arrived
    List<Ref<BallTrigger>> m_ballList;             // those that lie in it
    float WaveDurTime = 0.5f, WaveRangeValue = 4;  // a shake's seconds, and its degrees at first
    int WaveTimes = 2;

    void Start() override;
    void OnDestroy() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void RemoveBall(Value ball);
    void FailCallback(Value data);
    void ShakeBucket();
    void PlayFailFx();

private:
    void Listen(auto change);
    void UpdateNumTxt();
    void FailWithoutOthers();
    void End(bool won);
    void Splash();
    void PutEffect(Ref<Template> effect, float scale);
    Routine BucketShake(float duration, float magnitude, int times);

    Vector3 m_origineRot;                       // at rest
    Ref<SceneObject> m_fx;                      // the splash; after a loss, the smoke
    bool m_isAction = false, m_isOver = false;  // it shakes; the level is decided
};

// The bucket's drain: takes away the oldest ball when there are too many.
class DestroyTrigger : public Component {
public:
    List<Ref<BallTrigger>> m_ballList;  // in the order in which they came

    void Start() override;
    void OnDestroy() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void DestroyBall();
};

}
