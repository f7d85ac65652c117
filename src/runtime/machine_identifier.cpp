#include "runtime/machine_identifier.h"

#include "runtime/files.h"
#include "runtime/key_store.h"
#include "runtime/password.h"

namespace vardex {

ByteString machineIdentifier(KeyStore& keys, const String& systemFile) {
    const String kept = u"machine"_s;
    ByteString identifier = FileTools::readFile(systemFile).trimmed();
    if (identifier.isEmpty()) identifier = keys.get(kept);
    if (identifier.isEmpty()) {
        identifier = toByteString(randomLetters(32));
        keys.put(kept, identifier);
    }
    return identifier;
}

}  // namespace vardex
