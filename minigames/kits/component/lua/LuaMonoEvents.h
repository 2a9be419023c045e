#pragma once
#include "engine/draw/assets/texture.h"
#include "engine/physics/joint2d.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"
#include "minigames/kits/component/lua/LuaMono.h"

// Components that pass on to a script's instance what its behaviour doesn't tell it.
namespace DezoroRevo::lib_Belmoran {

// A value that scripts read as `obj`: always the same object, so that frequent events leave no garbage.
template<class T> struct ObjWrap { T obj{}; };
struct RenderTexture2 {
    Ref<RenderTexture> src, dest;
};

class LuaMonoEvent : public Component {
public:
    LuaTable luaComp;

    void Bind(Ref<LuaMono> luaMono);
    void OnDestroy() override { Bind({}); }

protected:
    // The instance's function of this name, where the template wants it. Binding finds it; without it a call does nothing.
    template<class... A> class Function {
    public:
        Function(LuaMonoEvent* owner, const char* name, const bool* wanted = nullptr) : owner_(*owner) {
            owner->lookUps_.Add(
                [this, name, wanted] { f_ = owner_.luaComp && (!wanted || *wanted) ? owner_.luaComp.Get<F>(std::string(name)) : F(); });
        }
        Function(const Function&) = delete;
        explicit operator bool() const { return bool(f_); }
        void operator()(A... arguments) const {
            if (f_) f_(owner_.luaComp, arguments...);
        }

    private:
        using F = Callback<void(LuaTable, A...)>;
        LuaMonoEvent& owner_;
        F f_;
    };

private:
    List<std::function<void()>> lookUps_;
};

namespace MonoFunc {

class LuaMonoEvent_Animator : public LuaMonoEvent {
    Function<> move{this, "OnAnimatorMove"};
    Function<std::shared_ptr<ObjWrap<int>>> ik{this, "OnAnimatorIK"};
    const std::shared_ptr<ObjWrap<int>> wrap = std::make_shared<ObjWrap<int>>();

public:
    void OnAnimatorMove() override { move(); }
    void OnAnimatorIK(int layer) override {
        wrap->obj = layer;
        ik(wrap);
    }
};

class LuaMonoEvent_Application : public LuaMonoEvent {
    Function<bool> focus{this, "OnApplicationFocus"}, pause{this, "OnApplicationPause"};
    Function<> quit{this, "OnApplicationQuit"};

public:
    void OnApplicationFocus(bool focused) override { focus(focused); }
    void OnApplicationPause(bool paused) override { pause(paused); }
    void OnApplicationQuit() override { quit(); }
};

class LuaMonoEvent_DrawGizmo : public LuaMonoEvent {};  // for an editor

class LuaMonoEvent_Joint : public LuaMonoEvent {
    Function<std::shared_ptr<ObjWrap<float>>> broken{this, "OnJointBreak"};
    Function<Ref<Joint2D>> broken2D{this, "OnJointBreak2D"};
    const std::shared_ptr<ObjWrap<float>> wrap = std::make_shared<ObjWrap<float>>();

public:
    void OnJointBreak(float force) override {
        wrap->obj = force;
        broken(wrap);
    }
    void OnJointBreak2D(Ref<Joint2D> joint) override { broken2D(joint); }
};

class LuaMonoEvent_Mouse : public LuaMonoEvent {
    Function<> down{this, "OnMouseDown"}, drag{this, "OnMouseDrag"}, enter{this, "OnMouseEnter"}, exit{this, "OnMouseExit"},
        over{this, "OnMouseOver"}, up{this, "OnMouseUp"}, click{this, "OnMouseUpAsButton"};

public:
    void OnMouseDown() override { down(); }
    void OnMouseDrag() override { drag(); }
    void OnMouseEnter() override { enter(); }
    void OnMouseExit() override { exit(); }
    void OnMouseOver() override { over(); }
    void OnMouseUp() override { up(); }
    void OnMouseUpAsButton() override { click(); }
};

class LuaMonoEvent_OnCollideStay : public LuaMonoEvent {
    Function<const Collision&> stay{this, "OnCollisionStay"};

public:
    void OnCollisionStay(const Collision& contact) override { stay(contact); }
};
class LuaMonoEvent_OnCollideStay2D : public LuaMonoEvent {
    Function<const Collision2D&> stay{this, "OnCollisionStay2D"};

public:
    void OnCollisionStay2D(const Collision2D& contact) override { stay(contact); }
};
class LuaMonoEvent_OnTriggerStay : public LuaMonoEvent {
    Function<Ref<Collider>> stay{this, "OnTriggerStay"};

public:
    void OnTriggerStay(Ref<Collider> other) override { stay(other); }
};
class LuaMonoEvent_OnTriggerStay2D : public LuaMonoEvent {
    Function<Ref<Collider2D>> stay{this, "OnTriggerStay2D"};

public:
    void OnTriggerStay2D(Ref<Collider2D> other) override { stay(other); }
};

class LuaMonoEvent_Particle : public LuaMonoEvent {
    Function<Ref<SceneObject>> hit{this, "OnParticleCollision"};
    Function<> met{this, "OnParticleTrigger"};

public:
    void OnParticleCollision(Ref<SceneObject> other) override { hit(other); }
    void OnParticleTrigger() override { met(); }
};

using PointerFunction = std::shared_ptr<PointerEvent>;

class LuaMonoEvent_PointerClick : public LuaMonoEvent {
public:
    bool hasOnPointerDown = false, hasOnPointerUp = false, hasOnPointerClick = false;
    void OnPointerDown(PointerEvent& e) override { down(e.Shared()); }
    void OnPointerUp(PointerEvent& e) override { up(e.Shared()); }
    void OnPointerClick(PointerEvent& e) override { click(e.Shared()); }

private:
    Function<PointerFunction> down{this, "OnPointerDown", &hasOnPointerDown}, up{this, "OnPointerUp", &hasOnPointerUp},
        click{this, "OnPointerClick", &hasOnPointerClick};
};

class LuaMonoEvent_PointerDrag : public LuaMonoEvent {
public:
    bool hasOnBeginDrag = false, hasOnEndDrag = false, hasOnDrag = false;
    void OnBeginDrag(PointerEvent& e) override { begin(e.Shared()); }
    void OnEndDrag(PointerEvent& e) override { end(e.Shared()); }
    void OnDrag(PointerEvent& e) override { drag(e.Shared()); }

private:
    Function<PointerFunction> begin{this, "OnBeginDrag", &hasOnBeginDrag}, end{this, "OnEndDrag", &hasOnEndDrag},
        drag{this, "OnDrag", &hasOnDrag};
};

class LuaMonoEvent_PointerMove : public LuaMonoEvent {
public:
    bool hasOnPointerEnter = false, hasOnPointerExit = false;
    void OnPointerEnter(PointerEvent& e) override { enter(e.Shared()); }
    void OnPointerExit(PointerEvent& e) override { exit(e.Shared()); }

private:
    Function<PointerFunction> enter{this, "OnPointerEnter", &hasOnPointerEnter}, exit{this, "OnPointerExit", &hasOnPointerExit};
};

// Beside a camera. Its function draws the source into the destination.
class LuaMonoEvent_Image : public LuaMonoEvent {
    Function<std::shared_ptr<RenderTexture2>> image{this, "OnRenderImage"};
    const std::shared_ptr<RenderTexture2> pair = std::make_shared<RenderTexture2>();

protected:
    void Draw(Ref<RenderTexture> from, Ref<RenderTexture> to) {
        *pair = {from, to};
        image(pair);
    }
};

class LuaMonoEvent_RenderImageOpaque : public LuaMonoEvent_Image {
public:
    void OnRenderOpaqueImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override { Draw(from, to); }
};

class LuaMonoEvent_Render : public LuaMonoEvent_Image {
    Function<> post{this, "OnPostRender"}, pre{this, "OnPreRender"}, will{this, "OnWillRenderObject"}, rendered{this, "OnRenderObject"};

public:
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override { Draw(from, to); }
    void OnPostRender() override { post(); }
    void OnPreRender() override { pre(); }
    void OnWillRenderObject() override { will(); }
    void OnRenderObject() override { rendered(); }
};

class LuaMonoEvent_Visibility : public LuaMonoEvent {
    Function<> hidden{this, "OnBecameInvisible"}, seen{this, "OnBecameVisible"};

public:
    void OnBecameInvisible() override { hidden(); }
    void OnBecameVisible() override { seen(); }
};

}

// Is asked for lines before each camera draws.
class LuaMonoEvent_ImmediateModeShapeDrawer : public LuaMonoEvent {
public:
    bool useCullingMasks = false;  // only by cameras that see its layer
    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void DrawShapes(Ref<Camera>) {}

private:
    void BeforeCamera(Ref<Camera> camera);
};

class LuaMonoEvent_ShapesDrawer : public LuaMonoEvent_ImmediateModeShapeDrawer {
public:
    bool hasUICam = false, hasMainCam = false, hasAllCam = false;

protected:
    void DrawShapes(Ref<Camera> camera) override;

private:
    Function<Ref<Camera>> mainCam{this, "OnDrawShapesMainCam", &hasMainCam}, uiCam{this, "OnDrawShapesUICam", &hasUICam},
        allCams{this, "OnDrawShapes", &hasAllCam};
};

}
