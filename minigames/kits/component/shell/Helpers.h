#pragma once
#include "engine/data/deep-copy.h"
#include "engine/data/jobs.h"
#include "engine/data/record.h"
#include "minigames/kits/component/TrelmGame.h"

// What has no state: one set serves all copies.
namespace trelm {

struct RandomHelper {
    static int GetRandomSeed();
    // By the weights, each raised by `add`; none when nothing has any weight.
    template<class T> static std::optional<T> WeightRandom(const List<T>& items, const auto& weightSelector, int add) {
        const int i = PickOne(Weights(items, weightSelector), add);
        return i < 0 ? std::nullopt : std::optional<T>(items[i]);
    }
    // So many distinct items, the heavier ones more likely.
    template<class T> static List<T> GetRandomList(const List<T>& list, int count, const auto& weightFunc) {
        if (count >= list.count()) return list;
        List<T> picked;
        for (int i : PickSome(Weights(list, weightFunc), count)) picked.Add(list[i]);
        return picked;
    }
    template<class T> static List<T> GetRandomList(const List<T>& list, int count) {
        return count < 1 ? list : GetRandomList(list, count, [](auto& item) { return item->Weight; });
    }

private:
    static List<int> Weights(const auto& items, const auto& weight) {
        List<int> weights;
        for (auto& item : items) weights.Add(std::invoke(weight, item));
        return weights;
    }
    static int PickOne(const List<int>& weights, int add);
    static List<int> PickSome(const List<int>& weights, int count);
};

struct MathfHelper {
    // 2500 as "2,5K", with two, one or no decimals; the first has a blank before the letter.
    static std::string KMFormart2Vriant(float value), KMFormart2(float value), KMFormart1(float value), KMFormart0(float value);
    static int NumFormat(float value, float mult, int Section);  // value × mult, down to a multiple of Section
    static float Root(float d, float intensity);                 // keeps the sign
};

// Texts in, Base64 or upper-case digits out. Without a key the release's own is taken. What can't be decrypted gives "".
struct EncryptHelper {
    using Text = const std::string&;
    static const std::string AESKey, DESKey;
    static std::string AESEncrypt(Text value, Text key = ""), AESDecrypt(Text value, Text key = "");
    static std::string DESEncrypt(Text value, Text key = ""), DESDecrypt(Text value, Text key = "");
    static std::string MD5(Text value), HMACMD5(Text value, Text key);  // the second with SHA-1, whatever its name says
    static std::string Base64Encode(Text value), Base64Decode(Text value);
};

struct JsonHelper {
    template<class T> static std::string ToJson(const T& value) { return engine::ToJson(value).Write(); }
    template<class T> static T FromJson(const std::string& text) { return Finished<T>(Json::Parse(text)); }
    template<class T> static List<T> FromJsonArr(const std::string& text, const std::string& separators) {
        List<T> all;
        for (auto& piece : Pieces(text, separators)) all.Add(Finished<T>(piece));
        return all;
    }

private:
    template<class T> static T Finished(const Json& json) {
        T value = engine::FromJson<T>(json);
        if constexpr (requires { value.EndInit(); }) value.EndInit();
        return value;
    }
    static List<Json> Pieces(const std::string& text, const std::string& separators);  // without empty ones and null
};

struct DeepCloneEx {
    template<class T> static T Copy(const T& original) { return DeepCopy(original); }
};

// Walks all places of an array with several dimensions, the first one fastest.
struct ArrayTraverse {
    List<int> lengths, Position = List<int>(lengths.size());
    bool Step();  // false after the last
    static void ForEach(const List<int>& lengths, const std::function<void(const List<int>&)>& action);
};

using TrelmCancellationTokenSource = engine::StopSignal;
struct TrelmCancellationTokenSourceEX {
    static bool IsCancel(const TrelmCancellationTokenSource* source) { return source && source->given(); }
    static bool IsOK(const TrelmCancellationTokenSource* source) { return !IsCancel(source); }
    static TrelmCancellationTokenSource GetToken(const TrelmCancellationTokenSource* source) {
        return source ? *source : TrelmCancellationTokenSource();
    }
};

}
