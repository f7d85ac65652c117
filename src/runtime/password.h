#pragma once

#include "runtime/text.h"

/// The password that protects the program's window, as the settings store it, and log-ins that the
/// program makes up.
namespace vardex {

/// A salted hash, which does not tell the password; empty for no password.
String hashPassword(const String& password);
/// Whether hashPassword() can have written it.
bool isHashedPassword(const String& stored);
/// Compares in constant time. Nothing matches a stored text that hashPassword did not write; the
/// empty one stands for "no password" and matches only the empty password.
bool passwordMatches(const String& password, const String& stored);

/// Letters from a to z that nobody can guess: for logins and passwords that people have to read.
String randomLetters(int count);

}  // namespace vardex
