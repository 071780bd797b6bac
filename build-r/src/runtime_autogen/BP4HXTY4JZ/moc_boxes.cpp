/****************************************************************************
** Meta object code from reading C++ file 'boxes.h'
**
** Created by: The Qt Meta Object Compiler version 68 (Qt 6.4.2)
**
** WARNING! All changes made in this file will be lost!
*****************************************************************************/

#include <memory>
#include "../../../../src/runtime/boxes.h"
#include <QtGui/qtextcursor.h>
#include <QtCore/qmetatype.h>
#if !defined(Q_MOC_OUTPUT_REVISION)
#error "The header file 'boxes.h' doesn't include <QObject>."
#elif Q_MOC_OUTPUT_REVISION != 68
#error "This file was generated using the moc from 6.4.2. It"
#error "cannot be used with the include files from this version of Qt."
#error "(The moc has changed too much.)"
#endif

#ifndef Q_CONSTINIT
#define Q_CONSTINIT
#endif

// Supplies the runtime tables and dispatchers that Qt's signal, cast and introspection machinery
// needs for four widget classes. Per class, an integer table refers by index to a block of
// strings, and staticMetaObject ties both to the meta object of the base class. Emitting a signal
// packs the argument addresses and calls QMetaObject::activate; in the other direction qt_metacall
// lets the base class take its share of the method ids first and hands its own to
// qt_static_metacall. Signal numbers in the tables, switch cases, pointer lookups and activate
// calls have to agree.
QT_BEGIN_MOC_NAMESPACE
QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED
namespace {
// Six offset and length pairs come first, then the six strings in the same order. Readers find a
// string by its byte offset from the start of the struct, so the field order is part of the
// format.
struct qt_meta_stringdata_EditBox_t {
    uint offsetsAndSizes[12];
    // The size includes the terminating null: seven letters plus one. qt_metacast compares with
    // this field directly, so the terminator is required.
    char stringdata0[8];
    char stringdata1[7];
    char stringdata2[1];
    char stringdata3[8];
    char stringdata4[13];
    char stringdata5[8];
};
// Expands to two array elements, an offset and a length. The strings start after the pair array,
// so its size is added: with 4-byte uint the array takes 48 bytes, and (8, 6) becomes 56, 6.
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_EditBox_t::offsetsAndSizes) + ofs), len 
// Within the list, an offset is the previous offset plus the previous length plus one for the
// null, as in 16 + 7 + 1 = 24 for "enterPressed".
Q_CONSTINIT static const qt_meta_stringdata_EditBox_t qt_meta_stringdata_EditBox = {
    {
        QT_MOC_LITERAL(0, 7),  // "EditBox"
        QT_MOC_LITERAL(8, 6),  // "edited"
        QT_MOC_LITERAL(15, 0),  // ""
        QT_MOC_LITERAL(16, 7),  // "byEnter"
        QT_MOC_LITERAL(24, 12),  // "enterPressed"
        QT_MOC_LITERAL(37, 7)   // "entered"
    },
    "EditBox",
    "edited",
    "",
    "byEnter",
    "enterPressed",
    "entered"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// The header takes 14 integers, so the method rows start at index 14. Three rows of six end at 32,
// where the parameter lists begin. The list of edited holds a return type, one argument type and
// one name index (3, "byEnter"), which puts the next list at 35. The last column counts into the
// metatype array of staticMetaObject, where entry 0 is the class itself.
Q_CONSTINIT static const uint qt_meta_data_EditBox[] = {

 // content:
      10,       // revision
       0,       // classname
       0,    0, // classinfo
       3,   14, // methods
       0,    0, // properties
       0,    0, // enums/sets
       0,    0, // constructors
       0,       // flags
       3,       // signalCount

 // signals: name, argc, parameters, tag, flags, initial metatype offsets
       1,    1,   32,    2, 0x06,    1 /* Public */,
       4,    0,   35,    2, 0x06,    3 /* Public */,
       5,    0,   36,    2, 0x06,    4 /* Public */,

 // signals: parameters
    QMetaType::Void, QMetaType::Bool,    3,
    QMetaType::Void,
    QMetaType::Void,

       0        // eod
};

// The metatype list must keep the order that the integer table assumes: the class at 0, edited at
// 1 and 2 (return type, then bool), enterPressed at 3 and entered at 4. Linking to QLineEdit's
// meta object lets lookups continue up the inheritance chain.
Q_CONSTINIT const QMetaObject EditBox::staticMetaObject = { {
    QMetaObject::SuperData::link<QLineEdit::staticMetaObject>(),
    qt_meta_stringdata_EditBox.offsetsAndSizes,
    qt_meta_data_EditBox,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_EditBox_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<EditBox, std::true_type>,
        // method 'edited'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<bool, std::false_type>,
        // method 'enterPressed'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        // method 'entered'
        QtPrivate::TypeAndForceComplete<void, std::false_type>
    >,
    nullptr
} };

// Serves two requests that need no virtual call: running a method by its class-local id, and
// finding the id that belongs to a member function pointer. Other call kinds fall through without
// effect.
void EditBox::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    if (_c == QMetaObject::InvokeMetaMethod) {
        // The cast is unchecked, so the caller must pass an object that really is an EditBox.
        auto *_t = static_cast<EditBox *>(_o);
        (void)_t;
        switch (_id) {
        // Slot 0 of _a is reserved for a return value, so the first argument sits in slot 1.
        // Calling the signal function here emits the signal.
        case 0: _t->edited((*reinterpret_cast< std::add_pointer_t<bool>>(_a[1]))); break;
        case 1: _t->enterPressed(); break;
        case 2: _t->entered(); break;
        default: ;
        }
    } else if (_c == QMetaObject::IndexOfMethod) {
        // For this request _a[0] points to the int that receives the id and _a[1] to a member
        // function pointer. Without a match the int stays untouched, so the caller has to preset
        // it to recognise a failed lookup.
        int *result = reinterpret_cast<int *>(_a[0]);
        {
            using _t = void (EditBox::*)(bool );
            if (_t _q_method = &EditBox::edited; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 0;
                return;
            }
        }
        {
            using _t = void (EditBox::*)();
            // enterPressed and entered have the same pointer type, so it is the comparison of
            // values that tells them apart.
            if (_t _q_method = &EditBox::enterPressed; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 1;
                return;
            }
        }
        {
            using _t = void (EditBox::*)();
            if (_t _q_method = &EditBox::entered; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 2;
                return;
            }
        }
    }
}

const QMetaObject *EditBox::metaObject() const
{
    // An object may carry a dynamic meta object installed at run time, which takes precedence over
    // the static one.
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *EditBox::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    // Compares the text of the class name, not its address, so a caller in another library can
    // pass its own copy of the string.
    if (!strcmp(_clname, qt_meta_stringdata_EditBox.stringdata0))
        return static_cast<void*>(this);
    // A name that does not match climbs the hierarchy, so asking an EditBox for "QLineEdit" also
    // succeeds.
    return QLineEdit::qt_metacast(_clname);
}

int EditBox::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // The base class goes first because its methods occupy the lower ids. It subtracts its own
    // count, and what comes back is numbered from 0 for this class.
    _id = QLineEdit::qt_metacall(_c, _id, _a);
    // A negative id means a base class has already handled the call.
    if (_id < 0)
        return _id;
    if (_c == QMetaObject::InvokeMetaMethod) {
        if (_id < 3)
            qt_static_metacall(this, _c, _id, _a);
        // Subtracting the local method count marks the call as handled or prepares the id for a
        // subclass. An id of 1 runs enterPressed and leaves -2; an id of 5 runs nothing here and
        // leaves 2.
        _id -= 3;
    } else if (_c == QMetaObject::RegisterMethodArgumentMetaType) {
        // An empty QMetaType reports that no argument type of these signals needs registering on
        // demand; bool is built in.
        if (_id < 3)
            *reinterpret_cast<QMetaType *>(_a[0]) = QMetaType();
        _id -= 3;
    }
    return _id;
}

// SIGNAL 0
void EditBox::edited(bool _t1)
{
    // Slot 0 is null because the signal returns void. The array holds addresses, not copies, so it
    // is valid only until this function returns; queued connections copy the arguments during
    // activate.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))) };
    // The index is local to EditBox, which is why the static meta object of this very class is
    // passed along and not the result of metaObject().
    QMetaObject::activate(this, &staticMetaObject, 0, _a);
}

// SIGNAL 1
void EditBox::enterPressed()
{
    // A signal without arguments and with a void return needs no argument array.
    QMetaObject::activate(this, &staticMetaObject, 1, nullptr);
}

// SIGNAL 2
void EditBox::entered()
{
    QMetaObject::activate(this, &staticMetaObject, 2, nullptr);
}
namespace {
// One string needs one pair, so the array has two elements and the name starts 8 bytes in with
// 4-byte uint.
struct qt_meta_stringdata_AmountBox_t {
    uint offsetsAndSizes[2];
    char stringdata0[10];
};
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_AmountBox_t::offsetsAndSizes) + ofs), len 
Q_CONSTINIT static const qt_meta_stringdata_AmountBox_t qt_meta_stringdata_AmountBox = {
    {
        QT_MOC_LITERAL(0, 9)   // "AmountBox"
    },
    "AmountBox"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// With no methods of its own, the table is just the 14-integer header and the end marker.
Q_CONSTINIT static const uint qt_meta_data_AmountBox[] = {

 // content:
      10,       // revision
       0,       // classname
       0,    0, // classinfo
       0,    0, // methods
       0,    0, // properties
       0,    0, // enums/sets
       0,    0, // constructors
       0,       // flags
       0,       // signalCount

       0        // eod
};

// The parent is EditBox, not QLineEdit, so the three signals of EditBox can be found through an
// AmountBox as well.
Q_CONSTINIT const QMetaObject AmountBox::staticMetaObject = { {
    QMetaObject::SuperData::link<EditBox::staticMetaObject>(),
    qt_meta_stringdata_AmountBox.offsetsAndSizes,
    qt_meta_data_AmountBox,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_AmountBox_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<AmountBox, std::true_type>
    >,
    nullptr
} };

// There are no local ids to dispatch; the casts to void merely silence unused-parameter warnings.
void AmountBox::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    (void)_o;
    (void)_id;
    (void)_c;
    (void)_a;
}

const QMetaObject *AmountBox::metaObject() const
{
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *AmountBox::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    if (!strcmp(_clname, qt_meta_stringdata_AmountBox.stringdata0))
        return static_cast<void*>(this);
    return EditBox::qt_metacast(_clname);
}

int AmountBox::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // The class adds no methods, so the id left over by EditBox passes through unchanged and no
    // subtraction is needed.
    _id = EditBox::qt_metacall(_c, _id, _a);
    return _id;
}
namespace {
struct qt_meta_stringdata_ChoiceBox_t {
    uint offsetsAndSizes[12];
    char stringdata0[10];
    char stringdata1[7];
    char stringdata2[1];
    char stringdata3[8];
    char stringdata4[13];
    char stringdata5[8];
};
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_ChoiceBox_t::offsetsAndSizes) + ofs), len 
// The class name is two letters longer than "EditBox", so the later offsets are two higher than in
// that block, for example 10 instead of 8 for "edited".
Q_CONSTINIT static const qt_meta_stringdata_ChoiceBox_t qt_meta_stringdata_ChoiceBox = {
    {
        QT_MOC_LITERAL(0, 9),  // "ChoiceBox"
        QT_MOC_LITERAL(10, 6),  // "edited"
        QT_MOC_LITERAL(17, 0),  // ""
        QT_MOC_LITERAL(18, 7),  // "byEnter"
        QT_MOC_LITERAL(26, 12),  // "enterPressed"
        QT_MOC_LITERAL(39, 7)   // "entered"
    },
    "ChoiceBox",
    "edited",
    "",
    "byEnter",
    "enterPressed",
    "entered"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// Identical in content to the table of EditBox, because it refers to strings by index and the
// string order is the same. A signal added to one class does not affect the other.
Q_CONSTINIT static const uint qt_meta_data_ChoiceBox[] = {

 // content:
      10,       // revision
       0,       // classname
       0,    0, // classinfo
       3,   14, // methods
       0,    0, // properties
       0,    0, // enums/sets
       0,    0, // constructors
       0,       // flags
       3,       // signalCount

 // signals: name, argc, parameters, tag, flags, initial metatype offsets
       1,    1,   32,    2, 0x06,    1 /* Public */,
       4,    0,   35,    2, 0x06,    3 /* Public */,
       5,    0,   36,    2, 0x06,    4 /* Public */,

 // signals: parameters
    QMetaType::Void, QMetaType::Bool,    3,
    QMetaType::Void,
    QMetaType::Void,

       0        // eod
};

// QComboBox is the parent here, so ChoiceBox and EditBox share signal names but no common meta
// object that declares them.
Q_CONSTINIT const QMetaObject ChoiceBox::staticMetaObject = { {
    QMetaObject::SuperData::link<QComboBox::staticMetaObject>(),
    qt_meta_stringdata_ChoiceBox.offsetsAndSizes,
    qt_meta_data_ChoiceBox,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_ChoiceBox_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<ChoiceBox, std::true_type>,
        // method 'edited'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<bool, std::false_type>,
        // method 'enterPressed'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        // method 'entered'
        QtPrivate::TypeAndForceComplete<void, std::false_type>
    >,
    nullptr
} };

// Ids 0 to 2 follow the order of the signal rows in qt_meta_data_ChoiceBox; reordering one without
// the other would emit the wrong signal.
void ChoiceBox::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    if (_c == QMetaObject::InvokeMetaMethod) {
        auto *_t = static_cast<ChoiceBox *>(_o);
        (void)_t;
        switch (_id) {
        case 0: _t->edited((*reinterpret_cast< std::add_pointer_t<bool>>(_a[1]))); break;
        case 1: _t->enterPressed(); break;
        case 2: _t->entered(); break;
        default: ;
        }
    } else if (_c == QMetaObject::IndexOfMethod) {
        int *result = reinterpret_cast<int *>(_a[0]);
        {
            using _t = void (ChoiceBox::*)(bool );
            // The type includes the bool parameter, so the stored pointer is read back with the
            // signature of edited before the comparison.
            if (_t _q_method = &ChoiceBox::edited; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 0;
                return;
            }
        }
        {
            using _t = void (ChoiceBox::*)();
            if (_t _q_method = &ChoiceBox::enterPressed; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 1;
                return;
            }
        }
        {
            using _t = void (ChoiceBox::*)();
            if (_t _q_method = &ChoiceBox::entered; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 2;
                return;
            }
        }
    }
}

const QMetaObject *ChoiceBox::metaObject() const
{
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *ChoiceBox::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    if (!strcmp(_clname, qt_meta_stringdata_ChoiceBox.stringdata0))
        return static_cast<void*>(this);
    return QComboBox::qt_metacast(_clname);
}

int ChoiceBox::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // Ids that belong to QComboBox and its bases are consumed here; the remainder starts at 0 for
    // edited.
    _id = QComboBox::qt_metacall(_c, _id, _a);
    if (_id < 0)
        return _id;
    if (_c == QMetaObject::InvokeMetaMethod) {
        if (_id < 3)
            qt_static_metacall(this, _c, _id, _a);
        // The 3 must equal the method count in the integer table, otherwise ids of subclasses
        // would shift.
        _id -= 3;
    } else if (_c == QMetaObject::RegisterMethodArgumentMetaType) {
        if (_id < 3)
            *reinterpret_cast<QMetaType *>(_a[0]) = QMetaType();
        _id -= 3;
    }
    return _id;
}

// SIGNAL 0
void ChoiceBox::edited(bool _t1)
{
    // addressof yields the real address even for a type that overloads the & operator.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))) };
    QMetaObject::activate(this, &staticMetaObject, 0, _a);
}

// SIGNAL 1
void ChoiceBox::enterPressed()
{
    QMetaObject::activate(this, &staticMetaObject, 1, nullptr);
}

// SIGNAL 2
void ChoiceBox::entered()
{
    QMetaObject::activate(this, &staticMetaObject, 2, nullptr);
}
namespace {
struct qt_meta_stringdata_DateBox_t {
    uint offsetsAndSizes[2];
    char stringdata0[8];
};
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_DateBox_t::offsetsAndSizes) + ofs), len 
Q_CONSTINIT static const qt_meta_stringdata_DateBox_t qt_meta_stringdata_DateBox = {
    {
        QT_MOC_LITERAL(0, 7)   // "DateBox"
    },
    "DateBox"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

Q_CONSTINIT static const uint qt_meta_data_DateBox[] = {

 // content:
      10,       // revision
       0,       // classname
       0,    0, // classinfo
       0,    0, // methods
       0,    0, // properties
       0,    0, // enums/sets
       0,    0, // constructors
       0,       // flags
       0,       // signalCount

       0        // eod
};

// The single metatype entry stands for DateBox itself, since there are no methods whose types
// would follow.
Q_CONSTINIT const QMetaObject DateBox::staticMetaObject = { {
    QMetaObject::SuperData::link<QDateEdit::staticMetaObject>(),
    qt_meta_stringdata_DateBox.offsetsAndSizes,
    qt_meta_data_DateBox,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_DateBox_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<DateBox, std::true_type>
    >,
    nullptr
} };

void DateBox::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    (void)_o;
    (void)_id;
    (void)_c;
    (void)_a;
}

const QMetaObject *DateBox::metaObject() const
{
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *DateBox::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    // A match returns the pointer as DateBox; any other name is left to QDateEdit.
    if (!strcmp(_clname, qt_meta_stringdata_DateBox.stringdata0))
        return static_cast<void*>(this);
    return QDateEdit::qt_metacast(_clname);
}

int DateBox::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // The result is already correct for a subclass, because DateBox takes up no ids.
    _id = QDateEdit::qt_metacall(_c, _id, _a);
    return _id;
}
// Ends the scope opened by QT_WARNING_PUSH, so the muted deprecation warnings apply to the code
// between the two.
QT_WARNING_POP
QT_END_MOC_NAMESPACE
