#include "minigames/kits/component/lua/LuaMonoEvents.h"
#include "engine/draw/camera.h"
#include "engine/draw/immediate.h"

DESCRIBE(DezoroRevo::lib_Belmoran::ObjWrap<int>) { FIELDS(obj) }
DESCRIBE(DezoroRevo::lib_Belmoran::ObjWrap<float>) { FIELDS(obj) }
DESCRIBE(DezoroRevo::lib_Belmoran::RenderTexture2) { FIELDS(src, dest) }
DESCRIBE(DezoroRevo::lib_Belmoran::LuaMonoEvent, engine::Component) {
    STATE(luaComp)
    METHODS(Bind)
    NEEDS(DezoroRevo::lib_Belmoran::LuaMono)
}
#define FORWARDER(Name, Base, ...)                                               \
    DESCRIBE(DezoroRevo::lib_Belmoran::Name, DezoroRevo::lib_Belmoran::Base) {   \
        __VA_OPT__(FIELDS(__VA_ARGS__)) NEEDS(DezoroRevo::lib_Belmoran::LuaMono) \
    }
FORWARDER(MonoFunc::LuaMonoEvent_Animator, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Application, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_DrawGizmo, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Joint, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Mouse, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_OnCollideStay, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_OnCollideStay2D, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_OnTriggerStay, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_OnTriggerStay2D, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Particle, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_PointerClick, LuaMonoEvent, hasOnPointerDown, hasOnPointerUp, hasOnPointerClick)
FORWARDER(MonoFunc::LuaMonoEvent_PointerDrag, LuaMonoEvent, hasOnBeginDrag, hasOnEndDrag, hasOnDrag)
FORWARDER(MonoFunc::LuaMonoEvent_PointerMove, LuaMonoEvent, hasOnPointerEnter, hasOnPointerExit)
FORWARDER(MonoFunc::LuaMonoEvent_RenderImageOpaque, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Render, LuaMonoEvent)
FORWARDER(MonoFunc::LuaMonoEvent_Visibility, LuaMonoEvent)
FORWARDER(LuaMonoEvent_ImmediateModeShapeDrawer, LuaMonoEvent, useCullingMasks)
FORWARDER(LuaMonoEvent_ShapesDrawer, LuaMonoEvent_ImmediateModeShapeDrawer, hasUICam, hasMainCam, hasAllCam)
#undef FORWARDER

namespace DezoroRevo::lib_Belmoran {

void LuaMonoEvent::Bind(Ref<LuaMono> luaMono) {
    luaComp = luaMono ? luaMono->luaComp : LuaTable();
    for (auto& lookUp : lookUps_) lookUp();
}

void LuaMonoEvent_ImmediateModeShapeDrawer::OnEnable() {
    Camera::beforeRender.Add({this, &LuaMonoEvent_ImmediateModeShapeDrawer::BeforeCamera});
}
void LuaMonoEvent_ImmediateModeShapeDrawer::OnDisable() {
    Camera::beforeRender.Remove({this, &LuaMonoEvent_ImmediateModeShapeDrawer::BeforeCamera});
}
void LuaMonoEvent_ImmediateModeShapeDrawer::BeforeCamera(Ref<Camera> camera) {
    if (!useCullingMasks || camera->cullingMask >> object->layer & 1) DrawShapes(camera);
}

void LuaMonoEvent_ShapesDrawer::DrawShapes(Ref<Camera> camera) {
    auto draw = [&](auto& function, bool wanted) {
        if (!function || !wanted) return;
        const ShapeScope scope(camera);
        function(camera);
    };
    if (library.hub && camera == library.hub->mainCam()) draw(mainCam, hasMainCam);
    if (library.hub && camera == library.hub->uiCam) draw(uiCam, hasUICam);
    draw(allCams, hasAllCam);
}

}
