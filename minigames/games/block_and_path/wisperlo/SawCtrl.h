#pragma once
#include "engine/animation/spline.h"
#include "minigames/games/block_and_path/wisperlo/GameMgr.h"

namespace Wisperlo {

// The ring of saws. It follows the player's ring, and drives through a board once that matches.
class SawCtrl : public SingletonMonoBehavior<SawCtrl> {
public:
    List<Ref<Transform>> pointList;          // the grid's places, as on the sheet
    Ref<Transform> pointNode;                // holds them
    Ref<Transform> pointParent, lineParent;  // of the corners and edges
    Ref<SplinePath> splineComputer;
    float sawCommonSpeed = 1, sawActionSpeed = 3, sawWorkSpeed = 2;  // of the blades: at rest, on the way, in a cut
    float dis = 1.2f;                                                // from blade to blade
    float moveSpeed = 2, moveNextSpeed = 12;                         // towards a board, and on behind it
    List<Ref<Template>> prefabList;                                  // chips
    Ref<Transform> smokeTran;
    List<Ref<SplineFollower>> m_splineFollowerList;  // the blades
    int m_count = 0;                                 // as many as there are
    bool m_isSaw = false;                            // chips fly

    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

    void UpdateSawNum();
    void CreateSaw();
    void AddSceneCell(Ref<Transform> twin);
    void ClearSceneCell() { m_sceneCellTranList.clear(); }
    void ShowSmoke();
    void StartMove(float posZ);
    void Sawing();
    void ContinueMove(float posZ);
    void KillTweens();
    void ResetInfo();
    void ResetGame();

protected:
    void Init() override;

private:
    void SetSpeed(float speed);
    void MoveTo(float posZ, float seconds, Callback<void()> arrived);
    void Arrive();
    void ThrowChip(Vector3 from);

    List<Ref<Transform>> m_sceneCellTranList;  // the corners, in the ring's order
    List<Ref<SceneObject>> m_sawList;          // the chips, the oldest first
    float m_time = 0;                          // since the last ones
    TweenList m_twList;
};

}
