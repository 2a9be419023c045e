#pragma once
#include "engine/animation/animator.h"

namespace Dravo::Script {
using namespace engine;

// Calls back when a clip of the object's animator passes a point in time. The events lie on the clip, which others may play too, so
// each listener knows its own by a key, and takes them away when it goes.
class AnimEventListener : public Component {
public:
    using VoidCallback = Callback<void()>;
    struct AnimEvent {
        Event<> m_voidEvent;
        std::string animName, animEventname;  // the clip, the key

        void AddListener(const VoidCallback& callback) { m_voidEvent.Add(callback); }
        void RemoveListener(const VoidCallback& callback) { m_voidEvent.Remove(callback); }
        void RemoveAllListeners() { m_voidEvent.Clear(); }
        void Invoke() const { m_voidEvent(); }
    };

    Ref<Animator> animator;
    std::map<std::string, SharedRef<AnimEvent>> eventsMap;

    static Ref<AnimEventListener> Get(const Ref<SceneObject>& go);  // added when missing
    bool AddEvent(const std::string& animName, float time, const VoidCallback& callback);
    bool _AddEvent(const std::string& animName, const std::string& animEventName, float time, const SharedRef<AnimEvent>& eventParam);
    std::string GetAnimEventName(const std::string& animName, float time);
    void OnAnimEvent(const ClipEvent& animEvent);  // called by the clips
    void RemoveEvent(const std::string& animName);
    void RemoveEvent(const std::string& animName, float time);
    void ClearEventsMap();  // the callbacks; the keys stay
    void Print();

    void Awake() override;
    void OnDestroy() override;

private:
    List<std::pair<Ref<AnimationClip>, std::string>> added;  // the clips' events, by key
};

}
