#include "runtime/packing.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "runtime/files.h"
#include "runtime/lzari.h"
#include "runtime/paths.h"
#include "runtime/rijndael.h"

namespace vardex {
namespace {

ByteString randomBytes(std::mt19937& random, int size) {
    ByteString bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

PackKeys testKeys() {
    static const auto keys = PackKeys::loadOrCreate(Paths::temporary() + u"/test.key"_s);
    return keys.value();
}

TEST(Lzari, ExpandsWhatItPacked) {
    std::mt19937 random(2);
    ByteString text;
    for (int i = 0; i < 20'000; ++i)
        text += "<Source name=\"" + ByteString::number(i % 97) + "\"/>\r\n";
    for (const ByteString& bytes : {ByteString(), ByteString("a"), ByteString(100'000, 'x'),
                                    randomBytes(random, 50'000), text}) {
        const ByteString packed = lzariPack(bytes);
        EXPECT_EQ(lzariExpand(packed).value_or("damaged"), bytes);
    }
    EXPECT_LT(lzariPack(text).size(), text.size() / 20);
}

TEST(Lzari, RefusesImpossibleLengths) {
    EXPECT_FALSE(lzariExpand("abc"));
    EXPECT_FALSE(lzariExpand(ByteString("\xff\xff\xff\xff", 4) + "data"));
    EXPECT_FALSE(
        lzariExpand(lzariPack(ByteString("a text that is long enough to be cut")).left(12)));
}

TEST(Rijndael, WithNarrowBlocksItIsAes) {
    std::mt19937 random(3);
    for (int round = 0; round < 20; ++round) {
        Rijndael<4>::Key key;
        Rijndael<4>::Block block, expected;
        for (auto& byte : key) byte = static_cast<std::uint8_t>(random());
        for (auto& byte : block) byte = static_cast<std::uint8_t>(random());
        const auto original = block;

        EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
        int size = 0;
        EVP_EncryptInit_ex(context, EVP_aes_256_ecb(), nullptr, key.data(), nullptr);
        EVP_EncryptUpdate(context, expected.data(), &size, block.data(),
                          static_cast<int>(block.size()));
        EVP_CIPHER_CTX_free(context);

        const Rijndael<4> cipher(key);
        cipher.encrypt(block);
        EXPECT_EQ(block, expected);
        cipher.decrypt(block);
        EXPECT_EQ(block, original);
    }
}

TEST(Rijndael, WideBlocksMatchThePublishedVector) {
    const ByteString key =
        ByteString::fromHex("2b7e151628aed2a6abf7158809cf4f3c762e7160f38b4da56a784d9045190cfe");
    const ByteString plain =
        ByteString::fromHex("3243f6a8885a308d313198a2e03707344a4093822299f31d0082efa98ec4e6c8");
    Rijndael<8>::Key keyBytes;
    Rijndael<8>::Block block;
    std::copy(key.begin(), key.end(), keyBytes.begin());
    std::copy(plain.begin(), plain.end(), block.begin());
    const auto original = block;
    const Rijndael<8> cipher(keyBytes);
    cipher.encrypt(block);
    EXPECT_EQ(ByteString(reinterpret_cast<const char*>(block.data()), 32).toHex(),
              "a49406115dfb30a40418aafa4869b7c6a886ff31602a7dd19c889dc64f7e4e7a");
    cipher.decrypt(block);
    EXPECT_EQ(block, original);
}

TEST(DataCipher, NoticesEveryChange) {
    std::mt19937 random(4);
    const ByteString data = randomBytes(random, 300'000);
    const DataCipher cipher(testKeys());
    const ByteString bytes = cipher.encrypt(data);
    EXPECT_EQ(cipher.decrypt(bytes), data);
    EXPECT_NE(cipher.encrypt(data), bytes);

    for (const qsizetype at : {0, 10, 40, 200, 140'000, 290'000}) {
        ByteString changed = bytes;
        changed[at] = static_cast<char>(changed[at] ^ 1);
        EXPECT_FALSE(cipher.decrypt(changed)) << at;
    }
    for (const qsizetype size : {0, 4, 36, 68, 131'400, 262'500})
        EXPECT_FALSE(cipher.decrypt(bytes.left(size))) << size;
}

TEST(PackedFile, TellsMissingFromDamaged) {
    const String path = Paths::temporary() + u"/document.vxp"_s;
    ByteString text;
    EXPECT_EQ(PackedFile::read(path, testKeys(), text), PackedFile::Result::Missing);
    ASSERT_TRUE(PackedFile::write(path, testKeys(), "hello"));
    EXPECT_EQ(PackedFile::read(path, testKeys(), text), PackedFile::Result::Ok);
    EXPECT_EQ(text, "hello");

    struct stat status{};
    ASSERT_EQ(stat(path.toUtf8(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600U);

    FileTools::writeFile(path, "not ours");
    EXPECT_EQ(PackedFile::read(path, testKeys(), text), PackedFile::Result::Damaged);
}

TEST(PackedFile, AKilledWriterLeavesTheOldOrTheNewDocument) {
    const PackKeys keys = testKeys();
    const String path = Paths::temporary() + u"/killed.vxp"_s;
    std::mt19937 random(5);
    ASSERT_TRUE(PackedFile::write(path, keys, ByteString(40'000, 'a')));
    for (int round = 0; round < 30; ++round) {
        const pid_t writer = fork();
        if (writer == 0) {
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : char(letter + 1))
                PackedFile::write(path, keys, ByteString(40'000, letter));
        }
        usleep(2000 + random() % 10'000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        ByteString text;
        ASSERT_EQ(PackedFile::read(path, keys, text), PackedFile::Result::Ok);
        ASSERT_EQ(text, ByteString(40'000, text[0]));
    }
}

TEST(ThoroughPacking, TheReadersSurviveAnyBytes) {
    std::mt19937 random(6);
    const DataCipher cipher(testKeys());
    const ByteString packed =
        lzariPack(ByteString("a text, a text, another text and a text ").repeated(50));
    const ByteString enciphered = cipher.encrypt(packed);
    for (int round = 0; round < 20'000; ++round) {
        ByteString bytes =
            round % 2 ? packed : randomBytes(random, static_cast<int>(random() % 400));
        if (!bytes.isEmpty())
            bytes[static_cast<qsizetype>(random() % static_cast<unsigned>(bytes.size()))] =
                static_cast<char>(random());
        if (bytes.size() > 3)
            bytes[3] = '\0';  // lengths below 16 MB, so that most of the work is decoding
        lzariExpand(bytes);
        if (round % 50 == 0) {
            ByteString changed = enciphered;
            changed[static_cast<qsizetype>(random() % static_cast<unsigned>(changed.size()))] ^=
                0x55;
            EXPECT_FALSE(cipher.decrypt(changed));
        }
    }
}

}  // namespace
}  // namespace vardex
