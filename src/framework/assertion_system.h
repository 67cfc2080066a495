#pragma once

#include <fmt/format.h>

#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "framework/analytics.h"

namespace game {

struct AssertionSystemSettings : engine::Settings<AssertionSystemSettings> {
    bool ShowPopupOnError = true; ///< has no effect
    bool SendAnalyticOnError = true;
    void List(engine::Fields& f) {
        f("ShowPopupOnError", ShowPopupOnError)("SendAnalyticOnError", SendAnalyticOnError);
    }
};

/// When a check is reported: when what it states holds, or when it doesn't.
enum class EErrorMode { OnTrue, OnFalse };

/// Tells analytics, if there are any, of what should never happen. Every check answers whether what it states holds,
/// reported or not.
class AssertionSystem final : public engine::Object {
public:
    template <class T>
    bool IsEqual(const T& expected, const std::type_identity_t<T>& received, std::string_view errorMessage,
                 EErrorMode errorMode = EErrorMode::OnFalse) {
        const char* negation = errorMode == EErrorMode::OnTrue ? "Not " : "";
        return Check(AreSame(expected, received), negation + Text(expected), Text(received), errorMessage, errorMode);
    }
    template <class T>
    bool IsNotEqual(const T& expected, const std::type_identity_t<T>& received, std::string_view errorMessage,
                    EErrorMode errorMode = EErrorMode::OnFalse) {
        return !IsEqual(expected, received, errorMessage, Opposite(errorMode));
    }
    bool IsTrue(bool received, std::string_view errorMessage, EErrorMode errorMode = EErrorMode::OnFalse) {
        return Check(received, errorMode == EErrorMode::OnTrue ? "false" : "true", Text(received), errorMessage,
                     errorMode);
    }
    bool IsFalse(bool received, std::string_view errorMessage, EErrorMode errorMode = EErrorMode::OnFalse) {
        return !IsTrue(received, errorMessage, Opposite(errorMode));
    }

private:
    static EErrorMode Opposite(EErrorMode mode) {
        return mode == EErrorMode::OnTrue ? EErrorMode::OnFalse : EErrorMode::OnTrue;
    }
    template <class T>
    static std::string Text(const T& value) {
        if constexpr (std::is_pointer_v<T>)
            return value ? std::string(engine::TypeName<std::remove_pointer_t<T>>()) : "null";
        else
            return fmt::format("{}", value);
    }
    template <class T>
    static bool AreSame(const T& a, const T& b) {
        return a == b;
    }
    /// Equal but for rounding errors.
    static bool AreSame(float a, float b);

    bool Check(bool holds, std::string_view expected, std::string_view received, std::string_view errorMessage,
               EErrorMode errorMode);

    engine::Injected<AssertionSystemSettings> _settings;
    engine::MaybeInjected<IAnalyticsProvider> _analyticsProvider;
};

using IAssertionSystem = AssertionSystem;

} // namespace game
