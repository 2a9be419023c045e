#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/ui/controls/controls.h"
#include "framework/main/behaviours/LuaEvents.h"

class GameLuaBehaviour;

// The kinds of references that a template hands to scripts: one record for a single value, one for several, what they hold,
// the beginning of the component's fields, and the last field's name. The macros below and in the .cpp make of the second line:
//     struct Injectionlong : Injection<int64_t> {};                  {"name": "gold", "value": 5}
//     struct InjectionlongArray : InjectionList<int64_t> {};         {"name": "prices", "value": [5, 7]}
//     List<Injectionlong> longObj;                                   what the template gives
//     List<InjectionlongArray> longObjAry;
//     longObjDic, longObjDicAry                                      for scripts: tables of them by name
#define INJECTIONS(K)                                                                                                      \
    K(Injection_object, InjectionArray, engine::Ref<engine::Object>, obj, objDicAry)                                       \
    K(Injectionlong, InjectionlongArray, int64_t, longObj, longObjDicAry)                                                  \
    K(Injectionstring, InjectionstringArray, std::string, stringObj, stringObjDicAry)                                      \
    K(Injectiondouble, InjectiondoubleArray, double, doubleObj, doubleObjDicAry)                                           \
    K(InjectionAnimator, InjectionAnimatorArray, engine::Ref<engine::Animator>, animatorObj, animatorObjAryDicAry)         \
    K(InjectionDropdown, InjectionDropdownArray, engine::Ref<engine::Dropdown>, DropdownObj, DropdownObjAryDicAry)         \
    K(Injectionsprite, InjectionspriteArray, engine::Ref<engine::Sprite>, spriteObj, spriteObjDicAry)                      \
    K(InjectionTexture2D, InjectionTexture2DArray, engine::Ref<engine::Texture>, Texture2DObj, Texture2DObjDicAry)         \
    K(InjectionTexture, InjectionTextureArray, engine::Ref<engine::Texture>, TextureObj, TextureObjDicAry)                 \
    K(InjectionMaterial, InjectionMaterialArray, engine::Ref<engine::Material>, MaterialObj, MaterialObjDicAry)            \
    K(Injectionimage, InjectionimageArray, engine::Ref<engine::Image>, imageObj, imageObjDicAry)                           \
    K(InjectionText, InjectionTextArray, engine::Ref<engine::Text>, TextObj, TextObjDicAry)                                \
    K(InjectionTextAsset, InjectionTextAssetArray, engine::Ref<engine::TextAsset>, TextAssetObj, TextAssetObjDicAry)       \
    K(InjectionSlider, InjectionSliderArray, engine::Ref<engine::Slider>, SliderObj, SliderObjDicAry)                      \
    K(InjectionGameLuaBehaviour, InjectionGameLuaBehaviourArray, engine::Ref<GameLuaBehaviour>, GameLuaBehaviourObj,       \
      GameLuaBehaviourObjDicAry)                                                                                           \
    K(InjectionGameObject, InjectionGameObjectArray, engine::Ref<engine::SceneObject>, GameObjectObj, GameObjectObjDicAry) \
    K(InjectionTransform, InjectionTransformArray, engine::Ref<engine::Transform>, TransformObj, TransformObjDicAry)       \
    K(InjectionAudioClip, InjectionAudioClipArray, engine::Ref<engine::AudioClip>, AudioClipObj, AudioClipObjDicAry)       \
    K(InjectionRawImage, InjectionRawImageArray, engine::Ref<engine::RawImage>, RawImageObj, RawImageObjDicAry)            \
    K(InjectionButton, InjectionButtonArray, engine::Ref<engine::Button>, ButtonObj, ButtonObjDicAry)                      \
    K(InjectionToggle, InjectionToggleArray, engine::Ref<engine::Toggle>, ToggleObj, ToggleObjDicAry)                      \
    K(InjectionInputField, InjectionInputFieldArray, engine::Ref<engine::InputField>, InputFieldObj, InputFieldObjDicAry)  \
    K(InjectionAnimationCurve, InjectionAnimationCurveArray, engine::Curve, AnimationCurveObj, AnimationCurveObjDicAry)

template<class T> struct Injection {
    std::string name;
    T value{};
    using Alike = Injection<typename engine::LooksLike<T>::Type>;
};
template<class T> struct InjectionList {
    std::string name;
    engine::List<T> value;
    using Alike = InjectionList<typename engine::LooksLike<T>::Type>;
};
template<class T>  // one set of functions for all references: it halves this file's compile time
requires requires { typename T::Alike; }
struct engine::LooksLike<T> {
    using Type = T::Alike;
};
#define INJECTION_RECORDS(Single, Several, Type, ...) \
    struct Single : Injection<Type> {};               \
    struct Several : InjectionList<Type> {};
INJECTIONS(INJECTION_RECORDS)
#undef INJECTION_RECORDS
struct InjectionTweenAnimation {
    std::string name;
};
struct InjectionTweenAnimationArray {
    std::string name;
};

// Gives a scene object behaviour written in Lua. Its references, set in the template, become tables by name. In static mode all
// components share global functions, "Tq_Perfect_Base_" and the event's name; otherwise a script binds a table of its own.
class GameLuaBehaviour : public LuaEvents {
public:
    bool isStaticType = true;

    // Lists of records from the template.
#define INJECTION_FIELDS(Single, Several, Type, stem, ...) \
    engine::List<Single> stem;                             \
    engine::List<Several> stem##Ary;
    INJECTIONS(INJECTION_FIELDS)
#undef INJECTION_FIELDS
    // The tables of them that scripts read, there from the creation step on. Most are empty, and made when they are first read.
#define INJECTION_TABLES(Single, Several, Type, stem, dicAry) stem##Dic, dicAry,
    enum class Table { INJECTIONS(INJECTION_TABLES) Count };
#undef INJECTION_TABLES
    template<Table which> engine::LuaTable GetTable() const { return At(size_t(which)); }
    template<Table which> void SetTable(const engine::LuaTable& table) { tables[size_t(which)] = table; }
    engine::List<InjectionTweenAnimation> TweenAnimationObj;
    engine::List<InjectionTweenAnimationArray> TweenAnimationObjAry;

    DECLARE_COMMON_METHODS

protected:
    const char* globalPrefix() const override { return isStaticType ? "Tq_Perfect_Base_" : nullptr; }
    void Hear(Happening what) override;
    void Release() override;

private:
    engine::LuaTable At(size_t which) const;

    mutable std::array<engine::LuaTable, size_t(Table::Count)> tables;
    size_t ready = 0;  // so many are there
};

// An object under a key.
struct GameLuaObjectData {
    std::string key;
    engine::Ref<engine::Object> gameObject;
};
struct GameLuaObjectDataComparer {
    static int Compare(const GameLuaObjectData& x, const GameLuaObjectData& y);
};

// What the two variants share: their references are one list of keys and objects, of which the first entry of a key counts.
class KeyedLuaEvents : public LuaEvents {
public:
    std::map<std::string, engine::Ref<engine::Object>> dict, objDic;  // as `data` was last loaded; as it was at creation

    engine::Ref<engine::Object> Get(const std::string& key);
    engine::Ref<engine::Object> Get(const std::string& key, const engine::Class* type);  // none when it is of another class
    void DataLoaded();                                                                   // `dict` follows `data`
    void DataSaving();  // before `data` is written out: nothing is to be done

protected:
    virtual engine::List<GameLuaObjectData> entries() const = 0;
    void Load();           // what the template gave, once
    bool prepared = true;  // by its creation, or a script's in its place

private:
    bool loaded = false;
};

// The same with that one list, the prefix "Tq_Perfect_Base_New_", and functions that are looked up once. Missing functions are no
// matter.
class GameLuaBehaviour_New : public KeyedLuaEvents {
public:
    bool isStaticType = true;
    engine::List<GameLuaObjectData> data;

    DECLARE_COMMON_METHODS

protected:
    engine::List<GameLuaObjectData> entries() const override { return data; }
    const char* globalPrefix() const override { return isStaticType ? "Tq_Perfect_Base_New_" : nullptr; }
    void Hear(Happening what) override;
};

struct GameLuaObjectData_3 : GameLuaObjectData {};
struct GameLuaObjectDataComparer_3 {
    static int Compare(const GameLuaObjectData_3& x, const GameLuaObjectData_3& y);
};
struct Injectionlong_3 : Injection<int64_t> {};
struct Injectionstring_3 : Injection<std::string> {};
struct Injectiondouble_3 : Injection<double> {};

// Makes its own instance: of the module `AwakeStartLuaSrcName`, by its `New`. References and values lie in one table, `luaData`.
// What fails in the script is logged, and becomes the analytics event "StandAlongGameError".
class GameLuaBehaviour_3 : public KeyedLuaEvents {
public:
    engine::List<GameLuaObjectData_3> data;
    engine::List<Injectionlong_3> longObj;
    engine::List<Injectionstring_3> stringObj;
    engine::List<Injectiondouble_3> doubleObj;
    bool isShowTableV = false;  // only kept
    engine::LuaTable luaData, longObjDic, stringObjDic, doubleObjDic;

    static void TrackEvent(const std::string& ev, const engine::SharedRef<std::map<std::string, engine::Value>>& dic, int jsonModule);
    DECLARE_COMMON_METHODS

protected:
    engine::List<GameLuaObjectData> entries() const override { return {data.begin(), data.end()}; }
    void Hear(Happening what) override;
    void HearContact(const char* event, const engine::Value& other) override;
    void Release() override;

private:
    void Reported(const std::function<void()>& call);
    void FillData(engine::LuaState& lua);
    void MakeInstance(engine::LuaState& lua);
};
