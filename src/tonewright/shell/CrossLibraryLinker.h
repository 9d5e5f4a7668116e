#pragma once

#include <map>
#include <string>

// Lets libraries that were built apart share one instance of a static object. The first one registered under a name
// wins.
class CrossLibraryLinker {
public:
    struct AutoNullPtr {
        void* pointer = nullptr;
    };
    using LinkTable = std::map<std::string, AutoNullPtr>;

    CrossLibraryLinker() { initialize(); }
    virtual ~CrossLibraryLinker() = default;

    static void initialize(); // use the own table
    // The object registered under the name; the given one when there is none yet.
    static void* get(const std::string& name, void* object);

    // A library gets the application's table here and shares its objects from then on.
    virtual void link(LinkTable* table);
    virtual LinkTable* getLinkInfo() const;

private:
    static LinkTable& ownTable();
    static LinkTable* mCrossLibraryLinks;
};

// An object that is shared under a name: its own storage until somebody else registered that name first.
template<class T>
class CrossLibraryLink {
public:
    CrossLibraryLink(const char* name, T& storage)
        : _object(&storage)
        , _name(name) {}

    T* operator->() {
        if (!_linked) {
            _object = static_cast<T*>(CrossLibraryLinker::get(_name, _object));
            _linked = true;
        }
        return _object;
    }

private:
    T* _object;
    const char* _name;
    bool _linked = false;
};
