#pragma once

#include "texts/text.h"

/// The window that asks for the start-up password.
namespace vardex::PasswordTexts {
inline constexpr Text title{u"Password", u"Пароль"};
inline constexpr Name helpTopic{u"change-password#forgotten"};
inline constexpr Text prompt{u"Enter the password:", u"Введите пароль:"};
inline constexpr Text wrongPassword{u"This password is wrong. Please try again.",
                                    u"Неверный пароль. Попробуйте ещё раз."};
inline constexpr Text wrongPasswordCaption{u"Wrong password", u"Неверный пароль"};
}  // namespace vardex::PasswordTexts
