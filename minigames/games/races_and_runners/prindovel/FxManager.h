#pragma once
#include "minigames/games/races_and_runners/prindovel/Singleton.h"

// Effects by name, each for its time.
namespace Prindovel {

struct TimerInfo;

struct FxDefine {
    static constexpr const char *BOX_FX = "fangkuai_baozha", *SUPER_FX = "fengkou",
                                *TAIL_FX = "tuowei";  // a box bursts; the storm; a spark
};

struct FxInfo : std::enable_shared_from_this<FxInfo> {
    Ref<SceneObject> obj;
    float time = 0;
    std::string name;
    bool autoDestroy = false;   // nothing reads it
    Callback<void()> callBack;  // when the time is over
    std::weak_ptr<TimerInfo> timer;

    void Play();
    void Stop(bool isInvokeCallBack);  // before its time
};

class FxManager : public MonoSingleton<FxManager> {
public:
    using Fx = SharedRef<FxInfo>;
    List<FxInfo> originFxInfos;  // the templates
    std::map<std::string, List<Fx>> fxPool, showingFx;

    void Init() override;
    Fx PlayFx(const std::string& fxName, Ref<Transform> root, float x, float y, float z, Callback<void()> callBack = {});
    void ReleaseFx(Fx fxInfo);
    Fx GetFx(const std::string& fxName);  // on show; none
    void ReleaseAll();
};

// Marks the camera that shows effects over the screen.
class FxCamera : public MonoSingleton<FxCamera> {};

}
