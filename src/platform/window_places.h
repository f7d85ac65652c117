#pragma once

namespace vardex {

/// Some window managers tell a new window a place beside its own. Then lists open beside their
/// fields, and the window beside where it was left. From now on its true place counts. Once, behind
/// the application.
void correctWindowPlaces();

}  // namespace vardex
