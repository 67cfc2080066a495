#pragma once

#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <memory>

#include "engine/base/handler.h"
#include "engine/base/ordered_map.h"
#include "kit/base/enum_base_type.h"

/// Numbers of a character, such as their health, and what changes them:
///
///     Stat health(StatType::MAX_HP, 100);
///     health.AddModifier(StatModifier::Parse("25", StatType::MAX_HP));      // 125
///     health.AddModifier(StatModifier::Parse("%10", StatType::MAX_HP));     // 137.5
namespace game::kit {

class Stat;

/// The layers of a number, each made of the one below it.
enum class EStatValueType {
    Character, ///< its own
    Equipped,  ///< with what is worn: the base value
    Modified,  ///< as it is now
};

/// A game's own number needs a member here, or no item can change it.
class StatType final : public EnumBaseType {
public:
    using EnumBaseType::EnumBaseType;
    static const StatType NONE, HP, MAX_HP;
    static std::vector<const StatType*> Members() { return {&NONE, &HP, &MAX_HP}; }
    const StatType& GetDefaultValue() const override { return NONE; }
};

/// Adds to a layer of a number. Whoever added it can take it back, so modifiers are compared by identity, not by value.
struct StatModifier {
    enum Kind {
        Null, ///< does nothing
        Add,
        Multiply,          ///< adds so many times the layer below
        Percentage,        ///< adds so many hundredths of the layer below
        RoundedPercentage, ///< the same as a whole number; takes back just what it has added
    };

    Kind kind = Null;
    StatType type = StatType::NONE; ///< whose number it changes
    std::string ID;
    float value = 0;
    bool IsPermanent = false; ///< can't be taken back, and is forgotten when its layer is calculated anew
    EStatValueType valueType = EStatValueType::Modified;
    float appliedValue = 0; ///< what it has added last

    void ApplyTo(Stat& stat);
    void UnApplyFrom(Stat& stat) const;

    /// "5" adds, "*0.5" multiplies, "%50" is a percentage. Percentages always act on the layer Modified, the others on
    /// `layer`. A text without a number gives NullModifier.
    static std::shared_ptr<StatModifier> Parse(std::string_view v, const StatType& type, bool permanent = false,
                                               bool round = false, EStatValueType layer = EStatValueType::Equipped);
    static const std::shared_ptr<StatModifier> NullModifier;

private:
    float Share(const Stat& stat) const;
};
using SharedModifier = std::shared_ptr<StatModifier>;
using Modifiers = std::vector<SharedModifier>;

/// What all numbers have in common. This class itself is a number that is always 0, whatever is done to it.
class IStat : public engine::Object {
public:
    using Filter = std::function<bool(float)>;
    using Listener = engine::Handler<float>;

    virtual const StatType& Type() const { return StatType::NONE; }
    virtual float GetValue(EStatValueType /*layer*/) const { return 0; }
    float GetBaseValue() const { return GetValue(EStatValueType::Equipped); }
    float GetCurrentValue() const { return GetValue(EStatValueType::Modified); }

    virtual void AddModifier(const SharedModifier& /*modifier*/) {}
    /// Does nothing if it wasn't added.
    virtual void DeleteModifier(const SharedModifier& /*modifier*/) {}
    virtual void ClearModifiers() {}

    // Listeners hear the current value at once, and then each new one

    void SubscribeOnValueChange(const Listener& listener) {
        Where([](float) { return true; }, listener);
    }
    /// Only those for which this is true.
    virtual void Where(Filter /*predicate*/, const Listener& /*listener*/) {}
    /// Only values below the last one. All such listeners share that last value.
    virtual void OnValueDecreased(const Listener& /*listener*/) {}
    virtual void UnSubscribe(const Listener& /*listener*/) {}

    static IStat NullStat;
};

/// Ties a number to another one, of which it gets a share in whole units. A change of the other number doesn't count
/// until a lower layer of this one changes, too.
struct RatioBasedLinker {
    engine::Ref<IStat> source;
    float ratio = 1;
    EStatValueType valueType = EStatValueType::Modified; ///< which layer is read there and written here

    /// 0 once the other number is gone.
    float Value() const { return source ? std::trunc(source->GetValue(valueType) * ratio) : 0; }
};
using StatLinker = std::shared_ptr<RatioBasedLinker>;

class Stat final : public IStat {
public:
    Stat(StatType type, float baseValue);

    const StatType& Type() const override { return _type; }
    float GetValue(EStatValueType layer) const override { return At(layer).value; }
    /// The layers above follow.
    void SetValue(EStatValueType layer, float v);
    void AddValue(EStatValueType layer, float v) { SetValue(layer, GetValue(layer) + v); }
    /// The layers above stay as they are.
    void InternalSetValue(EStatValueType layer, float v);

    void AddModifier(const SharedModifier& modifier) override;
    void DeleteModifier(const SharedModifier& modifier) override;
    void ClearModifiers() override;
    /// The layer itself keeps its value until it is calculated anew.
    void ClearModifiers(EStatValueType layer);
    const Modifiers& GetModifiers(EStatValueType layer) const { return At(layer).modifiers; }

    void AddLinker(const StatLinker& linker);
    /// Takes back what the linker would give now, not what it gave when it was added.
    void RemoveLinker(const StatLinker& linker);
    void ClearLinkers();
    const std::vector<StatLinker>& GetLinkers(EStatValueType layer) const { return At(layer).linkers; }

    void Where(Filter predicate, const Listener& listener) override;
    void OnValueDecreased(const Listener& listener) override;
    void UnSubscribe(const Listener& listener) override;

private:
    struct Layer {
        float value;
        Modifiers modifiers;
        std::vector<StatLinker> linkers;
    };
    struct Subscription {
        Listener listener;
        Filter passes;
        bool IsAlive() const { return listener.IsAlive(); }
        void Tell(float value) const {
            if (passes(value)) listener(value);
        }
    };

    const Layer& At(EStatValueType layer) const { return _layers[static_cast<size_t>(layer)]; }
    Layer& At(EStatValueType layer) { return _layers[static_cast<size_t>(layer)]; }
    /// Calculates the layers above this one.
    void CalculateValue(EStatValueType layer);
    void TellChange();

    const StatType _type;
    std::array<Layer, 3> _layers;
    bool _isCalculating = false; // listeners aren't told of the values in between
    float _told;
    float _lastValue; // of those who listen for decreases
    engine::LiveList<Subscription> _subscriptions;
};

/// Keeps another number within bounds: what would lead beyond one is replaced by what leads exactly there. Percentages
/// aren't checked, nor is what is taken back.
class StatLockerDecorator final : public IStat {
public:
    struct Bounds {
        float minValue = std::numeric_limits<float>::lowest();
        bool isBelowBase = false; ///< it never exceeds the base value
    };
    StatLockerDecorator(IStat& statToDecorate, Bounds bounds) : _statBase(statToDecorate), _bounds(bounds) {}

    const StatType& Type() const override { return _statBase->Type(); }
    float GetValue(EStatValueType layer) const override { return _statBase->GetValue(layer); }
    void AddModifier(const SharedModifier& modifier) override;
    /// Also takes back what was added in its place.
    void DeleteModifier(const SharedModifier& modifier) override;
    void ClearModifiers() override { _statBase->ClearModifiers(); }
    void Where(Filter predicate, const Listener& listener) override { _statBase->Where(predicate, listener); }
    void OnValueDecreased(const Listener& listener) override { _statBase->OnValueDecreased(listener); }
    void UnSubscribe(const Listener& listener) override { _statBase->UnSubscribe(listener); }

private:
    engine::Ref<IStat> _statBase;
    Bounds _bounds;
    std::map<SharedModifier, Modifiers> _compensations; // by what was asked for
};

/// The numbers of somebody, who owns them, by their types.
class StatsCollection {
public:
    StatsCollection(std::initializer_list<IStat*> stats) {
        for (IStat* stat : stats) AddStat(*stat);
    }
    /// Replaces one of the same type.
    void AddStat(IStat& stat) { _stats.Set(stat.Type().Value, stat); }
    bool HasStat(const StatType& type) const { return _stats.Has(type.Value); }
    /// NullStat if there is none.
    IStat& GetStat(const StatType& type) const {
        const auto* stat = _stats.Find(type.Value);
        return stat ? **stat : IStat::NullStat;
    }

    // Modifiers of a type that isn't here do nothing

    void AddModifierList(const Modifiers& modifiers) const {
        for (const SharedModifier& modifier : modifiers) GetStat(modifier->type).AddModifier(modifier);
    }
    void RemoveModifierList(const Modifiers& modifiers) const {
        for (const SharedModifier& modifier : modifiers) GetStat(modifier->type).DeleteModifier(modifier);
    }
    void ClearModifiersOfStat(const StatType& type) const { GetStat(type).ClearModifiers(); }
    void Clear() { _stats.Clear(); }

    auto begin() const { return _stats.begin(); }
    auto end() const { return _stats.end(); }

private:
    engine::OrderedMap<int, engine::Ref<IStat>> _stats; // by the value of their types
};

} // namespace game::kit
