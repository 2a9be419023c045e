#pragma once
#include "engine/ui/canvas.h"

namespace UI::UGUIExtendMini {
using namespace engine;

// Objects by name, as a level or a list entry hands them to its code.
class ScrollRectItem : public Component {
public:
    List<std::string> names;
    List<Ref<Object>> monos;  // one for each name
    List<Ref<SceneObject>> refers;
    Ref<RectTransform> rectTransform;
    Callback<void(std::string, Ref<Object>)> InvokeFunc;
    Value data;
    float fdata = 0;

    Ref<Object> Get(const std::string& name) const;
    Ref<Object> Get(int index) const;                              // from 1
    template<class T> Ref<T> Get(const std::string& name) const {  // also the component of a scene object that stands there
        auto o = Get(name);
        if constexpr (std::derived_from<T, Component>)
            if (auto scene = As<SceneObject>(o)) return scene->GetComponent<T>();
        return As<T>(o);
    }
    void Deliver(const std::string& eName) { InvokeFunc.Try(eName, Ref<Object>(this)); }
    int Length() const { return monos.count(); }

    void Start() override;
    void OnDestroy() override { InvokeFunc = {}; }
};

}
