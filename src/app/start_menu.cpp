#include "app/start_menu.h"

#include <QDirIterator>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

void removeFromStartMenu(const Installation& installation) {
    const String share =
        PathTools::parentFolder(PathTools::parentFolder(installation.link())) + u"/share"_s;
    FileTools::remove(share + u"/applications/vardex.desktop"_s);
    QDirIterator icons(share + u"/icons/hicolor"_s, {u"vardex.png"_s}, QDir::Files,
                       QDirIterator::Subdirectories);
    while (icons.hasNext()) FileTools::remove(icons.next());
}

}  // namespace vardex
