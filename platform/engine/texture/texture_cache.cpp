/*
 * Turns picture files into textures and keeps them by full path. A load finds the file, chooses
 * the mipmaps for the present screen, uploads, and files the result in `textures`. The
 * asynchronous way splits this: the search happens in the call, reading and if possible uploading
 * on a worker, filing on the engine thread. Workers touch neither `textures` nor `halfSizes`; they
 * share with the engine thread just the queue of requests, under its mutex.
 */
#include "platform/engine/texture/texture_cache.h"
#include "platform/base/errand.h"

#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/render/worker_context.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/mipmaps.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <sstream>
#include <thread>

namespace vestra {

namespace {

// "ui/a.png" with ".webp" gives "ui/a.webp"; a path without a dot gets the extension appended.
std::string withExtension(const std::string& path, const std::string& extension)
{
    return path.substr(0, path.rfind('.')) + extension;
}

// Where a picture lies, in the formats it may have been replaced by; the placeholder's place when it lies nowhere.
std::string findPicture(const std::string& path)
{
    // The picture's own name wins over its replacements, and ASTC over WebP. The result becomes
    // the key in the cache, so missing pictures share the one texture of the placeholder.
    FileUtils& files = *FileUtils::getInstance();
    std::string found = files.fullPathForFilename(path);
    if (found.empty() && VestraConfig::isPictureReplaceAstc())
        found = files.fullPathForFilename(withExtension(path, ".astc"));
    if (found.empty() && VestraConfig::isPictureReplaceWebp())
        found = files.fullPathForFilename(withExtension(path, ".webp"));
    const std::string placeholder = VestraConfig::getDefaultEmptyPic();
    if (found.empty() && !placeholder.empty() && path != "(null).tiff")
        found = files.fullPathForFilename(placeholder);
    return found;
}

// Whether a search for `name` could end at this path. A packed file lies in the package under a name without an extension.
bool mayLieAt(std::string_view name, std::string_view path)
{
    // A cheap test that may say yes too often, since the real search follows it. Without a slash,
    // rfind() gives npos, and adding 1 wraps to 0, so the whole string is compared.
    const auto filePart = [](std::string_view whole) { return whole.substr(whole.rfind('/') + 1); };
    return filePart(path) == filePart(name) || (path.starts_with("assets/") && filePart(path).find('.') == std::string::npos);
}

// The package lists the pictures of which scenes show parts larger than they are.
bool isShownEnlarged(const std::string& path)
{
    constexpr const char* list = "enlarged_pictures.json";
    const FileUtils& files = *FileUtils::getInstance();
    std::string error;
    // Without the list the value is null, which has no array items, so no picture counts as
    // enlarged.
    const json11::Json names = files.isFileExist(list) ? json11::Json::parse(files.getStringFromFile(list), error) : nullptr;
    // The slash makes the whole file name count: "a.png" in the list does not match "/ui/ba.png".
    return std::ranges::any_of(names.array_items(), [&](const auto& name) { return path.ends_with("/" + name.string_value()); });
}

// A picture by itself may be a background that is stretched over the screen.
bool isSheetOrFont(const std::string& path)
{
    const FileUtils& files = *FileUtils::getInstance();
    return files.isFileExist(withExtension(path, ".plist")) || files.isFileExist(withExtension(path, ".fnt"));
}

// Whether the screen has so few pixels for each point of the design that a sheet's largest level is never read.
bool isHalfSizeEnough()
{
    // Slightly more than half, so that a scale of 0.55 still does without the largest level.
    constexpr float aboutHalf = 0.56F;
    const GLView* view = Director::getInstance()->getGLView();
    return view && view->getScaleX() <= aboutHalf;
}

// A screen with fewer pixels than the design has points shows pictures smaller than they are.
Mipmaps mipmapsFor(const std::string& path)
{
    // At a scale of 1 or more there is nothing to shrink. At 0.8 a picture gets all levels. At 0.5
    // a sheet or font starts from half its size unless it is listed as enlarged, while a picture
    // by itself keeps all levels. The tests that go to the disk come last and are skipped when the
    // scale has already decided.
    const GLView* view = Director::getInstance()->getGLView();
    if (!view || view->getScaleX() >= 1)
        return Mipmaps::None;
    return isHalfSizeEnough() && isSheetOrFont(path) && !isShownEnlarged(path) ? Mipmaps::FromHalfSize : Mipmaps::All;
}

}

// --- The loading threads ----------------------------------------------------------------------------------------------

struct TextureCache::Loader {
    // One call of addImageAsync(). It stays in the queue while a worker reads it, and deliver()
    // takes it out. `needsReading` is settled in add(), `taken` keeps a second worker off it, and
    // `ready` lets deliver() pass.
    struct Request {
        std::string fullPath; // empty: nothing to load
        std::function<void(Texture2D*)> done;
        RefPtr<Texture2D> texture;
        RefPtr<Image> image; // in its place where the driver has no context for workers
        Mipmaps mipmaps = Mipmaps::None;
        bool needsReading = false;
        bool taken = false;
        bool ready = false;
        os::Errand errand; // until it is ready
    };

    TextureCache& cache;
    // Guards the queue, the flags of its requests and `ending`.
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<std::shared_ptr<Request>> requests; // in the order of the calls
    std::vector<std::thread> threads;
    Lifetime life;
    bool ending = false;

    explicit Loader(TextureCache& cache) : cache(cache)
    {
        const int count = VestraConfig::isAddImageAsyncWith2Threads() ? 2 : 1;
        // Started in the body, when all members exist, because work() uses the mutex, the queue
        // and `ending` at once.
        for (int i = 0; i < count; ++i)
            threads.emplace_back([this] { work(); });
    }

    // `ending` is set under the mutex so that a worker cannot miss it between its check and its
    // wait. The join waits for a picture that is being read. Requests still in the queue are
    // dropped without their callbacks.
    ~Loader()
    {
        {
            std::lock_guard lock(mutex);
            ending = true;
        }
        wake.notify_all();
        for (std::thread& thread : threads)
            thread.join();
    }

    void add(std::string fullPath, std::function<void(Texture2D*)> done)
    {
        gl::openWorkerContext();
        auto request = std::make_shared<Request>();
        // Worked out on the calling thread, since it asks the Director for the view, and before
        // the lock, since it may go to the disk.
        request->mipmaps = mipmapsFor(fullPath);
        std::lock_guard lock(mutex);
        // Nothing to read if the path is empty, the texture is known or an earlier request for the
        // same file still waits. With two calls for one file, the second is ready at once but is
        // delivered behind the first, whose texture it then finds in the cache.
        request->needsReading = !fullPath.empty() && !cache.textures.contains(fullPath);
        for (const auto& other : requests)
            request->needsReading &= other->fullPath != fullPath;
        // Moved after the comparisons above, which still need the path.
        request->fullPath = std::move(fullPath);
        request->done = std::move(done);
        request->ready = !request->needsReading;
        requests.push_back(request);
        if (request->needsReading)
            wake.notify_one();
        else
            announce(*request);
    }

    // Called with the mutex held. The engine thread must therefore get deliver() queued and not
    // run in place, as deliver() locks the same mutex.
    void announce(Request& request)
    {
        runOnEngineThread(life.guard([this] { deliver(); }));
        request.errand.end();
    }

    // Needs the mutex. Takes the oldest unread request and leaves it in the queue to keep its
    // turn.
    std::shared_ptr<Request> takeNext()
    {
        for (const auto& request : requests) {
            if (request->needsReading && !request->taken) {
                request->taken = true;
                return request;
            }
        }
        return nullptr;
    }

    // Runs without the lock on a request that no other worker takes. If the worker context cannot
    // run the upload, the decoded image is kept for the engine thread to upload. If the file
    // cannot be read, both stay empty and the callback gets null.
    static void read(Request& request)
    {
        auto image = makeRef<Image>();
        const auto upload = [&] {
            request.texture = makeRef<Texture2D>();
            request.texture->setPath(request.fullPath);
            loadWithMipmaps(*request.texture, *image, request.mipmaps);
        };
        if (image->loadFile(request.fullPath) && !gl::runInWorkerContext(upload))
            request.image = std::move(image);
    }

    void work()
    {
        std::unique_lock lock(mutex);
        while (!ending) {
            const std::shared_ptr<Request> request = takeNext();
            if (!request) {
                // Waking without a cause does no harm, as the loop looks for a request again.
                wake.wait(lock);
                continue;
            }
            // Released while reading, so that add() and deliver() need not wait for the disk.
            lock.unlock();
            read(*request);
            lock.lock();
            // Set under the mutex, which also makes the texture or image written by read() visible
            // to the engine thread.
            request->ready = true;
            announce(*request);
        }
    }

    // Hands out what is finished, up to the first request that is not.
    void deliver()
    {
        const Lifetime::Watch loader = life.watch(); // a callback may destroy it
        while (!loader.expired()) {
            std::shared_ptr<Request> request;
            {
                // Held just to take the front request. The callback below runs without it, because
                // it may call addImageAsync(), which locks the same mutex.
                std::lock_guard lock(mutex);
                // A slower request holds back those behind it. When it is ready, its own
                // announcement continues from here.
                if (requests.empty() || !requests.front()->ready)
                    return;
                request = requests.front();
                requests.pop_front();
            }
            // The picture may have been loaded another way in the meantime. That texture then wins
            // and the uploaded one is dropped. Holding it in a RefPtr keeps it alive even if the
            // callback removes it from the cache.
            RefPtr<Texture2D> texture = cache.getTexture(request->fullPath);
            // The worker may still hold the request and be the last to let go of it, so the
            // texture is taken out.
            const RefPtr<Texture2D> uploaded = std::exchange(request->texture, nullptr); // Only this thread may free it.
            if (!texture && uploaded) {
                cache.addTexture(texture = uploaded);
                cache.noteSize(request->fullPath, request->mipmaps);
                cache.sharpenForLargerScreen(); // which it may have become since the request
            } else if (!texture && request->image)
                texture = cache.addPicture(*request->image, request->fullPath);
            else if (!texture && !request->needsReading && !request->fullPath.empty())
                texture = cache.addImage(request->fullPath); // removed since the request
            if (request->done)
                request->done(texture);
        }
    }
};

// --- The cache --------------------------------------------------------------------------------------------------------

TextureCache::TextureCache() = default;

// Defined here, where Loader is complete, as the unique_ptr requires. `loader` is the last member
// and so is destroyed first: its threads are joined while the maps still exist.
TextureCache::~TextureCache() = default;

TextureCache::Textures::const_iterator TextureCache::find(const std::string& key) const
{
    auto found = textures.find(key);
    // Releasing a module asks for hundreds of pictures that were never loaded, and each search goes to the disk.
    const auto isCandidate = [&](const auto& entry) { return mayLieAt(key, entry.first); };
    if (found == textures.end() && !key.empty() && std::ranges::any_of(textures, isCandidate))
        found = textures.find(FileUtils::getInstance()->fullPathForFilename(key));
    return found;
}

// The path is noted even if the upload fails; sharpenForLargerScreen() sweeps out paths that have
// no texture.
bool TextureCache::loadPicture(Texture2D& texture, const Image& image, const std::string& path)
{
    const Mipmaps mipmaps = mipmapsFor(path);
    noteSize(path, mipmaps);
    return loadWithMipmaps(texture, image, mipmaps);
}

void TextureCache::noteSize(const std::string& path, Mipmaps mipmaps)
{
    if (mipmaps == Mipmaps::FromHalfSize)
        halfSizes.insert(path);
}

// Files the texture after a successful upload, so a failure leaves an earlier one under this key
// in place.
Texture2D* TextureCache::addPicture(const Image& image, const std::string& key)
{
    auto texture = makeRef<Texture2D>();
    if (!loadPicture(*texture, image, key))
        return nullptr;
    texture->setPath(key);
    return textures[key] = texture;
}

Texture2D* TextureCache::addImage(const std::string& path)
{
    if (path.empty())
        return nullptr;
    // Different spellings that lead to the same file share one texture, because the lookup uses
    // the path found.
    const std::string fullPath = findPicture(path);
    if (fullPath.empty())
        return nullptr;
    if (auto known = textures.find(fullPath); known != textures.end())
        return known->second;
    auto image = makeRef<Image>();
    return image->loadFile(fullPath) ? addPicture(*image, fullPath) : nullptr;
}

// Uploads without mipmaps, whatever the screen. The key is looked up before the image is touched,
// so a null image is fine for a known key. The path comes from the image and may differ from the
// key.
Texture2D* TextureCache::addImage(Image* image, const std::string& key)
{
    if (auto known = textures.find(key); known != textures.end())
        return known->second;
    auto texture = makeRef<Texture2D>();
    if (!image || !texture->load(*image))
        return nullptr;
    texture->setPath(image->getPath());
    return textures[key] = texture;
}

void TextureCache::addTexture(Texture2D* texture) { textures[texture->getPath()] = texture; }

void TextureCache::addImageAsync(const std::string& path, std::function<void(Texture2D*)> done)
{
    if (!loader)
        loader = std::make_unique<Loader>(*this);
    // An empty path is queued too, so that its callback still comes, with null, in its turn.
    loader->add(path.empty() ? "" : findPicture(path), std::move(done));
}

// Whoever holds the texture sees the new picture, since the object stays the same. After a failure
// the result is null but the texture remains in the cache.
Texture2D* TextureCache::reloadImage(const std::string& path)
{
    auto known = find(path);
    if (known == textures.end())
        return addImage(path);
    auto image = makeRef<Image>();
    if (!image->loadFile(known->first) || !loadPicture(*known->second, *image, known->first))
        return nullptr;
    return known->second;
}

void TextureCache::sharpenForLargerScreen()
{
    std::erase_if(halfSizes, [this](const std::string& path) { return !textures.contains(path); });
    if (halfSizes.empty() || isHalfSizeEnough())
        return;
    // Taken out of the set before the reload. As half the size no longer suffices, the reload does
    // not put it back, so the set shrinks: with three paths, three calls reload one each and the
    // fourth finds nothing.
    reloadImage(halfSizes.extract(halfSizes.begin()).value());
    // Asks the Director for the cache again instead of keeping `this`, which may be gone by then.
    runOnEngineThread([] { Director::getInstance()->getTextureCache()->sharpenForLargerScreen(); });
}

Texture2D* TextureCache::getTexture(const std::string& key) const
{
    auto found = find(key);
    return found == textures.end() ? nullptr : found->second.get();
}

void TextureCache::removeTexture(const std::string& key)
{
    auto found = find(key);
    if (found != textures.end())
        textures.erase(found);
}

// Searches by object and not by path, as a texture may lie under a key that differs from its path.
void TextureCache::removeTexture(Texture2D* texture)
{
    std::erase_if(textures, [texture](const auto& entry) { return entry.second.get() == texture; });
}

// A plain pointer kept elsewhere does not count as use; its texture goes here.
void TextureCache::removeUnused()
{
    std::erase_if(textures, [](const auto& entry) { return entry.second->getReferenceCount() == 1; });
}

std::string TextureCache::getDescription() const
{
    static constexpr int bits[] = { 32, 24, 8, 16 }; // by PixelFormat
    std::ostringstream text;
    int64_t total = 0;
    for (const auto& [key, texture] : textures) {
        const int depth = bits[static_cast<int>(texture->getFormat())];
        // Counts the largest level without mipmaps: 1024 x 512 at 32 bits is 2097152 bytes, shown
        // as 2048 KB. Widened first, so that the product cannot overflow an int.
        const int64_t bytes = static_cast<int64_t>(texture->getPixelWidth()) * texture->getPixelHeight() * depth / 8;
        total += bytes;
        text << '"' << key << "\" rc=" << texture->getReferenceCount() << " id=" << texture->getName() << ' '
             << texture->getPixelWidth() << " x " << texture->getPixelHeight() << " @ " << depth << " bpp => " << bytes / 1024
             << " KB\n";
    }
    // Divided after adding up, so the total can exceed the sum of the lines: two textures of 1500
    // bytes show 1 KB each and 2 KB together.
    text << textures.size() << " textures, " << total / 1024 << " KB\n";
    return text.str();
}

}
