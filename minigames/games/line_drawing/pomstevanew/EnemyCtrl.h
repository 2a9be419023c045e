#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/line_drawing/pomstevanew/GameObjectPool.h"

namespace PomstevaNew {

// The enemy group: its children are the figures.
class EnemyCtrl : public Component {
public:
    Ref<Text> text;  // the template writes the head count here
    int enemyCount = 0;
    int enemyFinshCount = 0;  // where the label stops counting down
    int showEnemyCount = 0;   // what it shows now

    void OnEnable() override;
    void Update() override;
    int PlayerComing(int playerCount);  // the label counts down; returns enemyCount
    void ShowWinAni();
    void AddEnemy(int addNum);

private:
    void ChangeOrder();
    Routine EnmeyDispose();
};

// The fight: smoke hides the beaten figures. Once it has gone, the crowd has lost if it had fewer members than there are figures.
class SmokeCtrl : public Component {
public:
    Ref<EnemyCtrl> enemyCtrl;
    Ref<Template> smokePrefab;  // with an animation state "yanwu"
    bool isPlay = true;         // nobody has struck yet
    bool isPlayed = false;      // the smoke has gone, and the crowd was large enough
    int playerCount = 0;        // its members at the first strike
    std::shared_ptr<BaseGameObjectPool> smokePool;

    void Start() override;
    void PlaySmokeAni(int playerNum);  // at each strike; only the first one counts
    bool Outnumbered() const { return !isPlay && playerCount < enemyCtrl->transform->childCount(); }

private:
    void Puff(Vector3 at);
    Routine CheckAllAni();
};

}
