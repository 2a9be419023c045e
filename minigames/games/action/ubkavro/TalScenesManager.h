#pragma once
#include "minigames/games/action/ubkavro/KeyRoles.h"
#include "minigames/kits/small/Instances.h"

namespace DezoroRevo::UbKavro {

// An obstacle that sinks into the floor once its room is cleared.
struct Baulk {
    Ref<SceneObject> m_baulk;
    Vector3 stratPos;  // where it stood
    bool Life = true;  // it still sinks
    void Sink(float speed);
    void Restore();
};

// A plate of spikes: hurts at once, and again every two seconds.
struct SpikeFloor {
    Ref<SceneObject> m_baulk;
    float CoolingTime = 2, curCoolingTime = 0;
    void HurtRay(Ref<KeyRoles> hero);
    void HurtRole(Ref<KeyRoles> hero);
};

// Chooses the scene and its rooms, opens and closes their doors, and ends a level that is won.
class TalScenesManager : public kits::WithInstance<TalScenesManager> {
public:
    Ref<SceneObject> m_curScenes, m_curLever;  // the scene, the room
    Ref<SceneObject> m_doorDete;               // behind the room's door
    bool isPlayerAnim = false;                 // the hero changes rooms
    int m_curLeveId = 0;
    float baulkSpeed = 5;
    int scnesId = 0;       // 1 to 3
    bool isPause = false;  // a fight runs, whatever the name says
    kits::ActionTable m_curBtnNames;
    List<Baulk> m_curBaulkList;
    List<SpikeFloor> m_curSpikeFloor;

    void Update() override;
    void InitScenes(int levelId, const kits::ActionTable& btnNames);
    void BeginScenes();
    void NextLevel2();
    void RestLevel();
    void WinBack();
    void SwitchBaulk(bool baulkType);  // false: clears the way, true: puts it back
    void RestSpikeFloor() { m_curSpikeFloor.clear(); }
    int SelectScenes(int levelId);
    void InitSpikeFloor();

private:
    Ref<Animator> Door() const;
    void EnterScene();
    void DrawRoom();
    void NextRoom();
    Vector3 Entrance() const { return m_curLever->transform->Find("bornPot")->position(); }
};

}
