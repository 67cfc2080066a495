#include "kit/items/stats.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/parse.h"

namespace game::kit {

const StatType StatType::NONE("NONE"), StatType::HP("HP"), StatType::MAX_HP("MAX_HP");

IStat IStat::NullStat;

// StatModifier

const SharedModifier StatModifier::NullModifier =
    std::make_shared<StatModifier>(StatModifier{.type = StatType::NONE, .ID = "null modifier"});

SharedModifier StatModifier::Parse(std::string_view v, const StatType& type, bool permanent, bool round,
                                   EStatValueType layer) {
    Kind kind = Add;
    if (v.starts_with('*')) kind = Multiply;
    if (v.starts_with('%')) kind = round ? RoundedPercentage : Percentage;
    if (kind != Add) v.remove_prefix(1);
    if (v.starts_with('+')) v.remove_prefix(1); // ParseNumber doesn't take it
    const auto number = engine::ParseNumber<float>(v);
    if (!number || !std::isfinite(*number)) return NullModifier;
    const bool isPercentage = kind == Percentage || kind == RoundedPercentage;
    return std::make_shared<StatModifier>(StatModifier{.kind = kind,
                                                       .type = type,
                                                       .value = *number,
                                                       .IsPermanent = permanent,
                                                       .valueType = isPercentage ? EStatValueType::Modified : layer});
}

/// What it adds as things are.
float StatModifier::Share(const Stat& stat) const {
    const int layer = static_cast<int>(valueType);
    const float below = stat.GetValue(static_cast<EStatValueType>(std::max(0, layer - 1)));
    switch (kind) {
        case Null:
            return 0;
        case Add:
            return value;
        case Multiply:
            return below * value;
        case Percentage:
            return below * (value / 100);
        case RoundedPercentage:
            return std::nearbyint(below * (value / 100)); // halves to the even one
    }
    return 0;
}

void StatModifier::ApplyTo(Stat& stat) {
    appliedValue = Share(stat);
    stat.InternalSetValue(valueType, stat.GetValue(valueType) + appliedValue);
}

void StatModifier::UnApplyFrom(Stat& stat) const {
    const float share = kind == RoundedPercentage ? appliedValue : Share(stat);
    stat.InternalSetValue(valueType, stat.GetValue(valueType) - share);
}

// Stat

Stat::Stat(StatType type, float baseValue)
    : _type(std::move(type)),
      _layers{{{baseValue}, {baseValue}, {baseValue}}},
      _told(baseValue),
      _lastValue(baseValue) {}

void Stat::SetValue(EStatValueType layer, float v) {
    InternalSetValue(layer, v);
    CalculateValue(layer);
}

void Stat::InternalSetValue(EStatValueType layer, float v) {
    At(layer).value = v;
    TellChange();
}

void Stat::CalculateValue(EStatValueType layer) {
    _isCalculating = true;
    for (size_t i = static_cast<size_t>(layer) + 1; i < _layers.size(); ++i) {
        _layers[i].value = _layers[i - 1].value;
        for (const SharedModifier& modifier : _layers[i].modifiers) modifier->ApplyTo(*this);
        for (const StatLinker& linker : _layers[i].linkers) _layers[i].value += linker->Value();
    }
    _isCalculating = false;
    TellChange();
}

void Stat::TellChange() {
    if (_isCalculating || GetCurrentValue() == _told) return;
    _told = GetCurrentValue();
    _subscriptions.Walk([this](const Subscription& subscription) { subscription.Tell(GetCurrentValue()); });
}

void Stat::AddModifier(const SharedModifier& modifier) {
    if (!modifier) {
        engine::log::Error("#Stats# Received modifier is null");
        return;
    }
    modifier->ApplyTo(*this);
    if (!modifier->IsPermanent) At(modifier->valueType).modifiers.push_back(modifier);
    CalculateValue(modifier->valueType);
}

void Stat::DeleteModifier(const SharedModifier& modifier) {
    if (!modifier) return;
    Modifiers& listed = At(modifier->valueType).modifiers;
    const auto found = std::ranges::find(listed, modifier);
    if (found == listed.end()) return;
    const SharedModifier deleted = *found; // it may be the list's own that was passed
    listed.erase(found);                   // before anybody hears of it
    deleted->UnApplyFrom(*this);
    CalculateValue(deleted->valueType);
}

void Stat::ClearModifiers() {
    for (const auto layer : {EStatValueType::Equipped, EStatValueType::Modified}) At(layer).modifiers.clear();
    CalculateValue(EStatValueType::Character);
}

void Stat::ClearModifiers(EStatValueType layer) {
    At(layer).modifiers.clear();
    CalculateValue(layer);
}

void Stat::AddLinker(const StatLinker& linker) {
    if (!linker) {
        engine::log::Error("#Stat# Trying to add a null linker");
        return;
    }
    At(linker->valueType).linkers.push_back(linker);
    InternalSetValue(linker->valueType, GetValue(linker->valueType) + linker->Value());
}

void Stat::RemoveLinker(const StatLinker& linker) {
    if (!linker) {
        engine::log::Error("#Stat# Trying to remove a null linker");
        return;
    }
    auto& listed = At(linker->valueType).linkers;
    const auto found = std::ranges::find(listed, linker);
    if (found == listed.end()) return;
    const StatLinker removed = *found;
    listed.erase(found);
    InternalSetValue(removed->valueType, GetValue(removed->valueType) - removed->Value());
}

void Stat::ClearLinkers() {
    for (Layer& layer : _layers)
        while (!layer.linkers.empty()) RemoveLinker(layer.linkers.front());
}

void Stat::Where(Filter predicate, const Listener& listener) {
    const Subscription subscription{listener, std::move(predicate)};
    _subscriptions.Add(subscription);
    subscription.Tell(GetCurrentValue());
}

void Stat::OnValueDecreased(const Listener& listener) {
    Where([this](float value) { return value < std::exchange(_lastValue, value); }, listener);
}

void Stat::UnSubscribe(const Listener& listener) {
    _subscriptions.RemoveFirst([&](const Subscription& other) { return other.listener == listener; });
}

// StatLockerDecorator

void StatLockerDecorator::AddModifier(const SharedModifier& modifier) {
    const bool isTested = modifier && (modifier->kind == StatModifier::Add || modifier->kind == StatModifier::Multiply);
    const float now = GetCurrentValue();
    float bound = now, next = now;
    if (isTested) {
        next = bound = now + (modifier->kind == StatModifier::Add ? modifier->value : now * modifier->value);
        if (next < _bounds.minValue) bound = _bounds.minValue;
        if (_bounds.isBelowBase && next > GetBaseValue()) bound = GetBaseValue();
    }
    if (next == bound) {
        _statBase->AddModifier(modifier);
        return;
    }
    const auto compensation = std::make_shared<StatModifier>(StatModifier{.kind = StatModifier::Add,
                                                                          .type = modifier->type,
                                                                          .ID = modifier->ID,
                                                                          .value = bound - now,
                                                                          .IsPermanent = modifier->IsPermanent});
    _compensations[modifier].push_back(compensation);
    _statBase->AddModifier(compensation);
}

void StatLockerDecorator::DeleteModifier(const SharedModifier& modifier) {
    const auto recorded = _compensations.extract(modifier);
    if (recorded.empty()) return _statBase->DeleteModifier(modifier);
    for (const SharedModifier& compensation : recorded.mapped()) _statBase->DeleteModifier(compensation);
}

} // namespace game::kit
