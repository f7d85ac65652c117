// Headers from outside that most files use, compiled once for all folders with the same libraries.
// Every file includes what it needs all the same.
#include <QDateTime>
#include <QMap>
#include <QString>
#include <QStringList>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#if __has_include(<QWidget>)
#include <QWidget>
#elif __has_include(<QImage>)
#include <QImage>
#endif
