#pragma once
#include "engine/ui/graphic.h"
#include "minigames/kits/shell_b/Shell.h"

// Gold, and numbers too large for any other type.
namespace tessaly {

// Number × 1000^Units. With a key it is stored, and each change at once; a copy has no key.
class BigNumber {
public:
    BigNumber(double num = 0) { SetNumber(num); }
    BigNumber(const LocalSave& save, const std::string& str, double num);  // as it is stored, or else num
    BigNumber(const BigNumber& other) : m_number(other.m_number), m_units(other.m_units) {}
    BigNumber& operator=(const BigNumber& other) { return SetNumber(other); }

    double Number() const { return m_number; }
    int Units() const { return m_units; }
    void Number(double v);
    void Units(int v);

    // These change the number itself.
    BigNumber& SetNumber(double value, int unit = 0) { return Set(value, unit).BalanceUnits(); }
    BigNumber& SetNumber(const BigNumber& other) { return Set(other.m_number, other.m_units); }
    BigNumber& SetIntegerNumber(const BigNumber& other) { return Set(int(other.m_number), other.m_units); }
    BigNumber& Add(const BigNumber& other);
    BigNumber& Add(double value) { return Set(m_number + value * std::pow(0.001, m_units), m_units).BalanceUnits(); }
    BigNumber& Minus(const BigNumber& other);  // never below 0; of one with more units nothing is taken
    BigNumber& Times(double value);
    BigNumber& Times(const BigNumber& other) { return SetNumber(m_number * other.m_number, m_units + other.m_units); }
    BigNumber& PerTimes(double rate);  // by 1 + rate
    BigNumber& Sqrt();
    BigNumber& BalanceUnits();  // as many units as it takes for a Number of at most BalanceNum()
    double FixNumber();         // as few as it takes for one of at least 1000
    static double BalanceNum() { return 1'000'000; }

    bool Equals(const BigNumber& other) const { return m_units == other.m_units && int(m_number) == int(other.m_number); }
    bool ExactEquals(const BigNumber& other) const;                                  // to four places
    bool IsBiggerThan(const BigNumber& other) const { return Compare(other) >= 0; }  // or equal
    bool IsBiggerAndNotEquals(const BigNumber& other) const { return Compare(other) > 0; }

    std::string GetUnit() const;          // from RefUnits
    std::string ToString() const;         // 1,235
    std::string ToRoundString();          // 12.3 below 1000
    std::string To3LengthString() const;  // 5.68

    friend BigNumber operator+(BigNumber a, const BigNumber& b) { return a.Add(b); }
    friend BigNumber operator-(BigNumber a, const BigNumber& b) { return a.Minus(b); }
    friend BigNumber operator*(BigNumber a, const BigNumber& b) { return a.Times(b); }
    friend BigNumber operator*(BigNumber a, double b) { return a.Times(b).BalanceUnits(); }
    friend BigNumber operator/(BigNumber a, float b) { return a.FixNumber() / b; }  // these two leave the units out
    friend double operator/(BigNumber a, BigNumber b) { return a.FixNumber() / b.FixNumber(); }
    friend bool operator>=(const BigNumber& a, const BigNumber& b) { return a.IsBiggerThan(b); }
    friend bool operator<=(const BigNumber& a, const BigNumber& b) { return b.IsBiggerThan(a); }
    friend bool operator>(const BigNumber& a, const BigNumber& b) { return !a.ExactEquals(b) && a.IsBiggerThan(b); }
    friend bool operator<(const BigNumber& a, const BigNumber& b) { return b > a; }

private:
    BigNumber& Set(double number, int units);
    double Compare(BigNumber other) const;

    const LocalSave* save_ = nullptr;
    std::string str;  // its key
    double m_number = 0;
    int m_units = 0;
};

// ---- the gold account, in three kinds ------------------------------------------------------------------------------------------
// class CurrencyMgr : public Singleton<CurrencyMgr, LongCurrency> {};       changes are told by GoldChange

class LongCurrency : public Manager {  // stored as text
public:
    void Init() override;
    int64_t CurrentGold() const { return m_currentGold; }
    void CurrentGold(int64_t v);
    void AddGold(int64_t n);
    void MinusGold(int64_t n);

private:
    int64_t m_currentGold = 0;
};

class BigCurrency : public Manager {
public:
    void Init() override;
    const BigNumber& CurrentGold() const { return *m_currentGold; }
    void AddGold(const BigNumber& n);
    bool MinusGold(const BigNumber& n);  // false: there is too little
    bool IsCanMinusGold(const BigNumber& n) const { return !n.IsBiggerAndNotEquals(*m_currentGold); }

private:
    std::optional<BigNumber> m_currentGold;
};

class IntCurrency : public Manager {
public:
    void Init() override;
    int Gold() const { return m_gold; }
    void Gold(int v);

private:
    int m_gold = 0;
};

// ---- labels that count -----------------------------------------------------------------------------------------------------------

// Counts up to its target; the first value after it was hidden, and small steps, are shown at once.
class AnimText : public Text {
public:
    std::string headStr;  // before the number
    float animTime = 0.5f;
    bool skipAnim = true;
    int skipNumLimit = 3;
    bool shortens = true;  // 1.3k for 1250

    void SetHeadStr(const std::string& v) { headStr = v; }
    void SetAnimTime(float v) { animTime = v; }
    void SetTarget(int64_t value);
    void Update() override;
    void OnDisable() override;

private:
    void Refresh();
    float curAnimTime = 0.5f;
    int64_t curValue = 0, targetValue = 0, lastValue = 0;
};

class BigNumAnimText : public Text {
public:
    std::string headStr;
    float showMoneyAddLerpRatio = 0.05f;  // the share of the target that a frame adds
    bool skipAnim = true;

    void SetHeadStr(const std::string& v) { headStr = v; }
    void SetTarget(const BigNumber& number);
    void Update() override;
    void OnDisable() override;

private:
    BigNumber curValue, targetValue, skipNumLimit = 3;
};

}
