#include "webserver/page_template.h"

#include <atomic>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "texts/web_page_texts.h"

namespace vardex::PageTemplate {

String loadShipped(const String& name) {
    return toString(FileTools::readFile(
        PathTools::join(PathTools::join(Paths::resources(), folderName), name)));
}

String load(const String& name) {
    static std::atomic<bool> isFolderWritable{true};
    const String path = PathTools::join(Paths::inData(folderName), name);
    if (FileTools::exists(path)) return toString(FileTools::readFile(path));
    const String text = loadShipped(name);
    if (isFolderWritable) isFolderWritable = FileTools::writeFile(path, toByteString(text));
    return text;
}

String fill(const String& text, const StringMap& values) {
    static const String open = u"{{"_s, close = u"}}"_s;
    const StringMap words = WebPageTexts::words();
    String page;
    int done = 0;
    for (int begin = indexOf(text, open); begin >= 0; begin = indexOf(text, open, done)) {
        const int end = indexOf(text, close, begin);
        if (end < 0) break;
        const String name = substring(text, begin + 2, end - begin - 2);
        const int next = end + 2;
        page += substring(text, done, begin - done);
        if (values.contains(name))
            page += values[name];
        else if (words.contains(name))
            page += words[name];
        else
            page += substring(text, begin, next - begin);
        done = next;
    }
    return page + substring(text, done);
}

}  // namespace vardex::PageTemplate
