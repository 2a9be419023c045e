#pragma once
#include "minigames/games/arena_battles/quorlind2/Tower_BaseTower.h"
#include "minigames/games/arena_battles/quorlind2/Tower_GridManager.h"

namespace Quorlind2 {

// The finger on the grid: a drag moves a tower to a free cell or merges it with an equal one; a tap chooses it for the next tap.
class Tower_Input : public Component {
public:
    bool Enable() const { return m_enable; }
    void Enable(bool v) { m_enable = v; }

    void Awake() override;
    void OnDestroy() override;
    void OnTouchStart(Vector2 position, Ref<SceneObject> touched);
    void OnDrag(Vector2 position, Ref<SceneObject> touched);
    void OnTouchEnd(Vector2 position, Ref<SceneObject> touched);

private:
    void Pick(Ref<Tower_BaseTower> tower);
    void Tap(Ref<SceneObject> touched);
    void Put(SharedRef<GridData> cell);
    bool Merge(Ref<Tower_BaseTower> other, int posIndex);  // the chosen tower with this one; false: they don't fit
    void Forget();                                         // the choice, and its lights

    bool m_enable = true;
    Ref<Tower_BaseTower> m_pickTower;
    Ref<Tower_BaseTower> m_touched;        // by a tap that did nothing else: a drag may follow
    Vector3 m_pickPos;                     // where it stood
    Ref<Tower_BaseTower> m_hitObject;      // the tower under the dragged one
    bool m_isDrag = false;                 // since the finger came down
    List<SharedRef<GridData>> m_gridList;  // the cells of its partners, lit up
};

}
