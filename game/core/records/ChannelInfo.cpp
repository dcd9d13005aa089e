#include "game/core/records/ChannelInfo.h"

#include "engine/data/Files.h"
#include "game/core/Game.h"

namespace {

constexpr const char* file = "/Channel.sv";
enum Record : char { Header = 0, Class = 5, String = 6, End = 11, Library = 12 };
constexpr int fieldCount = 1, ofText = 1;  // the class has one field, a text

struct Out {
    std::string bytes;
    void Byte(int value) { bytes += char(value); }
    void Number(std::uint32_t value) {
        for (int i = 0; i < 4; i++) Byte(int(value >> 8 * i & 255));
    }
    void Text(std::string_view text) {  // first the length, in groups of seven bits
        std::size_t left = text.size();
        for (; left > 127; left >>= 7) Byte(int(left & 127) | 128);
        Byte(int(left));
        bytes += text;
    }
};

struct In {
    std::string_view bytes;
    bool broken = false;
    std::string_view Take(std::size_t count) {
        broken |= count > bytes.size();
        if (broken) return {};
        auto taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }
    int Byte() {
        auto one = Take(1);
        return one.empty() ? -1 : static_cast<unsigned char>(one[0]);
    }
    void Expect(std::initializer_list<int> bytes) {
        for (int byte : bytes) broken |= Byte() != byte;
    }
    std::string Text() {
        std::size_t length = 0;
        bool goesOn = true;  // the eighth bit says that another group follows
        for (int shift = 0; goesOn && shift < 28 && !broken; shift += 7) {
            int byte = Byte();
            goesOn = byte & 128;
            length |= std::size_t(byte & 127) << shift;
        }
        return std::string(Take(length));
    }
};

}  // namespace

namespace {

// The file's four parts: a header, the program's name, the class with its field, and the field's text.
constexpr int object = 1, library = 2, name = 3;  // numbers by which the parts refer to each other

void WriteHeader(Out& out) {
    constexpr std::uint32_t noHeader = ~0u, majorVersion = 1, minorVersion = 0;
    out.Byte(Header);
    out.Number(object);
    out.Number(noHeader);
    out.Number(majorVersion);
    out.Number(minorVersion);
}
void WriteLibrary(Out& out) {
    out.Byte(Library);
    out.Number(library);
    out.Text("Game");
}
void WriteClass(Out& out) {
    out.Byte(Class);
    out.Number(object);
    out.Text("ChannelInfo");
    out.Number(fieldCount);
    out.Text("ChannelName");
    out.Byte(ofText);
    out.Number(library);
}
void WriteName(Out& out, const std::string& channel) {
    out.Byte(String);
    out.Number(name);
    out.Text(channel);
}

constexpr std::size_t sizeOfNumber = 4;  // in bytes

void SkipHeader(In& in) {
    in.Expect({Header});
    in.Take(4 * sizeOfNumber);
}
void SkipLibrary(In& in) {
    in.Expect({Library});
    in.Take(sizeOfNumber);
    in.Text();
}
bool IsOurClass(In& in) {
    in.Expect({Class});
    in.Take(sizeOfNumber);
    const bool hasOurName = in.Text() == "ChannelInfo";
    in.Expect({fieldCount, 0, 0, 0});
    const bool hasOurField = in.Text() == "ChannelName";
    in.Expect({ofText});
    in.Take(sizeOfNumber);
    return hasOurName && hasOurField;
}
std::string ReadName(In& in) {
    in.Expect({String});
    in.Take(sizeOfNumber);
    return in.Text();
}

}  // namespace

void ChannelInfo::Write(bool createIfMissing) const {
    const std::string path = Files::DataPath(file);
    if (!createIfMissing && !Files::Read(path)) return;
    Out out;
    WriteHeader(out);
    WriteLibrary(out);
    WriteClass(out);
    WriteName(out, ChannelName);
    out.Byte(End);
    constexpr bool mayBeLost = true;
    Guard("the channel's file", [&] { Files::Write(path, out.bytes, mayBeLost); });
}

// Bytes behind the end are ignored: they are left from an earlier, longer name.
std::optional<ChannelInfo> ChannelInfo::Read() {
    auto bytes = Files::Read(Files::DataPath(file));
    if (!bytes) return {};
    In in{*bytes};
    SkipHeader(in);
    SkipLibrary(in);
    const bool isOurs = IsOurClass(in);
    const ChannelInfo info{ReadName(in)};
    in.Expect({End});
    return isOurs && !in.broken ? std::optional(info) : std::nullopt;
}
