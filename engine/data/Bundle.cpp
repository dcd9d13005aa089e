#include "engine/data/Bundle.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <cerrno>
#include <charconv>
#include <cstring>
#include <filesystem>

#include "engine/core/Base.h"
#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/net/Http.h"

namespace engine {

namespace fs = std::filesystem;

// The file is mapped into memory, not kept open: a phone lets a game have few files open, and there are hundreds of
// bundles.
std::shared_ptr<Bundle> Bundle::Open(const std::string& path) {
    int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat about {};
    if (file >= 0) fstat(file, &about);
    auto size = std::size_t(about.st_size);
    void* start = size ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
    bool isEmpty = file >= 0 && !size;
    std::string why = isEmpty ? "it is empty" : std::strerror(errno);  // read before `close` changes errno
    if (file >= 0) ::close(file);
    if (start == MAP_FAILED) Fail("the bundle " + path + " cannot be opened: " + why);
    return FromContent(path, {start, [size](void* start) { munmap(start, size); }}, size);
}

std::shared_ptr<Bundle> Bundle::FromBytes(std::string bytes, const std::string& name) {
    auto kept = std::make_shared<std::string>(std::move(bytes));
    return FromContent(name, {kept, kept->data()}, kept->size());
}

std::shared_ptr<Bundle> Bundle::FromContent(const std::string& path, std::shared_ptr<void> content, std::size_t size) {
    std::shared_ptr<Bundle> bundle(new Bundle);
    bundle->path = path;
    bundle->content = std::move(content);
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* source = zip_source_buffer_create(bundle->content.get(), size, 0, &error);
    if (source) bundle->zip = zip_open_from_source(source, ZIP_RDONLY, &error);
    if (!bundle->zip) {
        if (source) zip_source_free(source);
        std::string why = zip_error_strerror(&error);
        zip_error_fini(&error);
        Fail("the bundle " + path + " cannot be opened: " + why);
    }
    bundle->ReadIndex();
    return bundle;
}

static BundleAsset ReadAsset(const JSONNode& entry) {
    BundleAsset asset{.name = entry["name"].AsText(),
                      .kind = entry["kind"].AsText(),
                      .file = entry["file"].AsText(),
                      .details = entry,
                      .parts = {}};
    if (asset.kind != "texture") return asset;
    const JSONNode sprites = entry["sprites"];
    for (int i = 0; i < sprites.Count(); i++)
        asset.parts.push_back({.name = sprites[i]["name"].AsText(),
                               .kind = "sprite",
                               .file = asset.file,
                               .details = sprites[i],
                               .parts = {}});
    return asset;
}

void Bundle::ReadIndex() {
    try {
        const JSONNode index = JSONNode::Parse(Read("bundle.json"));
        name = index["name"].AsText();
        for (int i = 0; i < index["assets"].Count(); i++) assets.push_back(ReadAsset(index["assets"][i]));
    } catch (const Failure& failure) {
        Fail("the bundle " + path + " cannot be opened: " + failure.what());
    }
    // `Find` looks for these names. Of two entries with the same name the first one counts, so assets' own names come
    // first.
    for (auto& asset : assets) Enter(asset.name, asset);
    for (auto& asset : assets) {
        if (!asset.parts.empty()) Enter(asset.name, asset.parts[0]);
        for (auto& part : asset.parts) Enter(part.name, part);
        const fs::path file(asset.file);
        Enter(file.filename(), asset);
        Enter(file.stem(), asset);
    }
}

// Throws if a text file or .ui template is damaged: the game cannot start without them, while pictures and sounds have
// replacements.
void Bundle::CheckTextFiles() const {
    for (auto& asset : assets)
        if (asset.kind == "text" || asset.kind == "template") Read(asset);
}

Bundle::~Bundle() {
    if (zip) zip_discard(static_cast<zip_t*>(zip));
}

const BundleAsset* Bundle::Find(std::string_view wanted, std::string_view kind) const {
    static std::string key;  // keeps its memory, as Find is called often
    key.assign(kind).append(" ").append(wanted);
    auto found = places.find(key);
    return found == places.end() ? nullptr : found->second;
}

std::vector<const BundleAsset*> Bundle::All(std::string_view kind) const {
    std::vector<const BundleAsset*> all;
    for (auto& asset : assets) {
        if (asset.kind == kind) all.push_back(&asset);
        for (auto& part : asset.parts)
            if (part.kind == kind) all.push_back(&part);
    }
    return all;
}

std::string Bundle::Read(const std::string& file) const {
    auto* archive = static_cast<zip_t*>(zip);
    zip_stat_t about;
    if (zip_stat(archive, file.c_str(), 0, &about) != 0) Fail(path + " holds no " + file);
    constexpr std::uint64_t most = 256 << 20;
    if (about.size > most) Fail(file + " in " + path + " is too large");
    std::string bytes(std::size_t(about.size), '\0');
    zip_file_t* open = zip_fopen(archive, file.c_str(), 0);
    bool isWhole = open && zip_fread(open, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
    // The check sum is compared only when a read reaches the file's end, so one more byte is asked for.
    char more;
    bool isSound = isWhole && zip_fread(open, &more, 1) == 0;
    if (open) zip_fclose(open);
    if (!isSound) {
        if (isCachedFile) Files::Remove(path);  // so that it is downloaded again at the next start
        Fail(file + " in " + path + " is damaged");
    }
    return bytes;
}

// --- The cache

static std::string Folder() { return Files::DataPath("bundles"); }
static std::string CacheFileNamePrefix(const std::string& url) {
    std::string name = url.substr(url.rfind('/') + 1);
    name = name.substr(0, name.find('?'));
    for (char& c : name)
        if (!std::isalnum(static_cast<unsigned char>(c)) && !std::strchr("-_.", c)) c = '_';
    if (name.empty() || name[0] == '.') Fail("\"" + url + "\" names no bundle");
    return name + "@";
}
static std::string Path(const std::string& url, int version) {
    return Folder() + "/" + CacheFileNamePrefix(url) + std::to_string(version);
}

bool BundleCache::Has(const std::string& url, int version) { return fs::exists(Path(url, version)); }

std::vector<int> BundleCache::CachedVersions(const std::string& url) {
    std::vector<int> versions;
    std::string start = CacheFileNamePrefix(url);
    std::error_code none;
    for (auto& entry : fs::directory_iterator(Folder(), none)) {
        std::string name = entry.path().filename().string();
        int version;
        const char* end = name.data() + name.size();
        if (name.starts_with(start) && std::from_chars(name.data() + start.size(), end, version).ptr == end)
            versions.push_back(version);
    }
    std::sort(versions.begin(), versions.end());
    return versions;
}

void BundleCache::ClearOtherVersions(const std::vector<std::pair<std::string, int>>& wanted) {
    std::map<std::string, std::string, std::less<>> files;  // the wanted file name, by its part before the version
    for (auto& [url, version] : wanted)
        files[CacheFileNamePrefix(url)] = CacheFileNamePrefix(url) + std::to_string(version);
    std::error_code none;
    for (auto& entry : fs::directory_iterator(Folder(), none)) {
        std::string name = entry.path().filename().string();
        auto file = files.find(name.substr(0, name.rfind('@') + 1));
        if (file != files.end() && file->second != name) Files::Remove(entry.path().string());
    }
}

void BundleCache::Clear(const std::string& url, int version) { Files::Remove(Path(url, version)); }
void BundleCache::ClearAll() {
    std::error_code none;
    fs::remove_all(Folder(), none);
}

void BundleCache::Open(BundleRequest& request, const std::string& path) {
    try {
        auto bundle = Bundle::Open(path);
        bundle->CheckTextFiles();
        bundle->isCachedFile = true;
        request.bundle = std::move(bundle);
    } catch (const Failure& failure) {
        request.error = failure.what();
        LogError(request.error);
        Files::Remove(path);  // so that it is downloaded again
    }
}

namespace {
struct Download {
    std::shared_ptr<BundleRequest> request;
    std::shared_ptr<HttpRequest> http;
    std::string path;
};
std::vector<Download>& Downloads() {
    static auto& downloads = *new std::vector<Download>;
    return downloads;
}
}  // namespace

// Opens a downloaded bundle, and keeps its file for the next start.
void BundleCache::FinishDownload(BundleRequest& request, const HttpAnswer& answer, const std::string& path) {
    request.done = true;
    request.networkError = answer.NetworkError();
    request.stalled = answer.stalled;
    request.error = answer.error;
    if (!answer.error.empty()) return;
    request.progress = 1;
    constexpr bool mayBeLost = true;  // if the phone loses its power; then the bundle is downloaded again
    const bool isKept = Guard("a bundle cannot be kept on this phone", [&] {
        Files::Write(path, answer.body, mayBeLost);
        Open(request, path);
    });
    if (isKept) return;
    // If the file could not be written, as on a full disk, the bundle is used from memory and downloaded again at the
    // next start.
    try {
        request.bundle = Bundle::FromBytes(answer.body, path);
    } catch (const Failure& failure) {
        request.error = failure.what();
    }
}

void BundleCache::PollDownloads() {
    for (auto& download : Downloads()) {
        download.request->progress = download.http->Progress();
        if (download.http->Done()) FinishDownload(*download.request, download.http->Answer(), download.path);
    }
    std::erase_if(Downloads(), [](Download& download) { return download.request->done; });
}

void BundleCache::Wait(int milliseconds) {
    Http::Poll(milliseconds);
    PollDownloads();
}

std::shared_ptr<BundleRequest> BundleCache::Load(const std::string& url, int version, double firstByteSeconds) {
    std::string path = Path(url, version);
    for (auto& download : Downloads())
        if (download.path == path) return download.request;
    auto request = std::make_shared<BundleRequest>();
    if (fs::exists(path)) Open(*request, path);
    if (request->bundle) {
        request->done = true;
        request->progress = 1;
        return request;
    }
    request->error.clear();  // a damaged file is no error: it is downloaded again
    static bool hooked = false;
    if (!hooked) Loop::On(Loop::Phase::Receive, PollDownloads);
    hooked = true;
    HttpTimeouts timeouts{.total = 0, .stall = 120, .first = firstByteSeconds};
    Downloads().push_back({request, Http::Get(url, timeouts), path});
    return request;
}

}  // namespace engine
