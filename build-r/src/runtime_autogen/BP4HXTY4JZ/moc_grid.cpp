/****************************************************************************
** Meta object code from reading C++ file 'grid.h'
**
** Created by: The Qt Meta Object Compiler version 68 (Qt 6.4.2)
**
** WARNING! All changes made in this file will be lost!
*****************************************************************************/

#include <memory>
#include "../../../../src/runtime/grid.h"
#include <QtCore/qmetatype.h>
#if !defined(Q_MOC_OUTPUT_REVISION)
#error "The header file 'grid.h' doesn't include <QObject>."
#elif Q_MOC_OUTPUT_REVISION != 68
#error "This file was generated using the moc from 6.4.2. It"
#error "cannot be used with the include files from this version of Qt."
#error "(The moc has changed too much.)"
#endif

#ifndef Q_CONSTINIT
#define Q_CONSTINIT
#endif

// Connects the seven signals of a QTableView subclass to Qt's meta-object system. Emission goes
// from a signal function, which collects argument addresses, to QMetaObject::activate with a
// class-local index from 0 to 6. Calls by id come in through qt_metacall, which gives QTableView
// the first turn and then dispatches through qt_static_metacall; connecting by member function
// pointer uses the same dispatcher to look up the index. The string block, integer table and
// metatype list describe the same signals in the same order, and a change to one has to be carried
// through the others.
QT_BEGIN_MOC_NAMESPACE
QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED
namespace {
// Twelve strings need 24 integers of offsets and lengths ahead of the text. Parameter names used
// by several signals, such as "row" and "column", are stored once and shared by index.
struct qt_meta_stringdata_Grid_t {
    uint offsetsAndSizes[24];
    char stringdata0[5];
    char stringdata1[11];
    char stringdata2[1];
    char stringdata3[4];
    char stringdata4[7];
    char stringdata5[13];
    char stringdata6[7];
    char stringdata7[11];
    char stringdata8[18];
    char stringdata9[12];
    char stringdata10[18];
    char stringdata11[16];
};
// Shifts a text offset past the pair array. With 4-byte uint that array is 96 bytes, so
// "cellClicked" at 77 is found at byte 173 of the struct.
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_Grid_t::offsetsAndSizes) + ofs), len 
// The pairs and the literals below them must stay in step, since the integer table identifies a
// string by its position in this list: 3 is "row", 4 is "column", 6 is "edited".
Q_CONSTINIT static const qt_meta_stringdata_Grid_t qt_meta_stringdata_Grid = {
    {
        QT_MOC_LITERAL(0, 4),  // "Grid"
        QT_MOC_LITERAL(5, 10),  // "cellEdited"
        QT_MOC_LITERAL(16, 0),  // ""
        QT_MOC_LITERAL(17, 3),  // "row"
        QT_MOC_LITERAL(21, 6),  // "column"
        QT_MOC_LITERAL(28, 12),  // "enterPressed"
        QT_MOC_LITERAL(41, 6),  // "edited"
        QT_MOC_LITERAL(48, 10),  // "lineWanted"
        QT_MOC_LITERAL(59, 17),  // "currentRowChanged"
        QT_MOC_LITERAL(77, 11),  // "cellClicked"
        QT_MOC_LITERAL(89, 17),  // "cellDoubleClicked"
        QT_MOC_LITERAL(107, 15)   // "columnPointedAt"
    },
    "Grid",
    "cellEdited",
    "",
    "row",
    "column",
    "enterPressed",
    "edited",
    "lineWanted",
    "currentRowChanged",
    "cellClicked",
    "cellDoubleClicked",
    "columnPointedAt"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// Seven rows of six integers follow the 14-integer header, so parameter lists start at 14 + 42 =
// 56. A list takes one integer for the return type and two per argument: cellEdited uses 5 and
// ends at 61, enterPressed uses 7 and ends at 68. The last column advances by one plus the
// argument count, giving 1, 4, 8, 9, 11, 14 and 17. Columns are passed as QString, rows as int.
Q_CONSTINIT static const uint qt_meta_data_Grid[] = {

 // content:
      10,       // revision
       0,       // classname
       0,    0, // classinfo
       7,   14, // methods
       0,    0, // properties
       0,    0, // enums/sets
       0,    0, // constructors
       0,       // flags
       7,       // signalCount

 // signals: name, argc, parameters, tag, flags, initial metatype offsets
       1,    2,   56,    2, 0x06,    1 /* Public */,
       5,    3,   61,    2, 0x06,    4 /* Public */,
       7,    0,   68,    2, 0x06,    8 /* Public */,
       8,    1,   69,    2, 0x06,    9 /* Public */,
       9,    2,   72,    2, 0x06,   11 /* Public */,
      10,    2,   77,    2, 0x06,   14 /* Public */,
      11,    1,   82,    2, 0x06,   17 /* Public */,

 // signals: parameters
    QMetaType::Void, QMetaType::Int, QMetaType::QString,    3,    4,
    QMetaType::Void, QMetaType::Int, QMetaType::QString, QMetaType::Bool,    3,    4,    6,
    QMetaType::Void,
    QMetaType::Void, QMetaType::Int,    3,
    QMetaType::Void, QMetaType::Int, QMetaType::QString,    3,    4,
    QMetaType::Void, QMetaType::Int, QMetaType::QString,    3,    4,
    QMetaType::Void, QMetaType::QString,    4,

       0        // eod
};

// The list has 19 entries: Grid itself, then a return type and the argument types per signal.
// enterPressed, for example, starts at entry 4 and fills 4 to 7, as its row in the integer table
// says. Dropping or swapping an entry would give later signals the wrong types.
Q_CONSTINIT const QMetaObject Grid::staticMetaObject = { {
    QMetaObject::SuperData::link<QTableView::staticMetaObject>(),
    qt_meta_stringdata_Grid.offsetsAndSizes,
    qt_meta_data_Grid,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_Grid_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<Grid, std::true_type>,
        // method 'cellEdited'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<int, std::false_type>,
        QtPrivate::TypeAndForceComplete<const QString &, std::false_type>,
        // method 'enterPressed'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<int, std::false_type>,
        QtPrivate::TypeAndForceComplete<const QString &, std::false_type>,
        QtPrivate::TypeAndForceComplete<bool, std::false_type>,
        // method 'lineWanted'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        // method 'currentRowChanged'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<int, std::false_type>,
        // method 'cellClicked'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<int, std::false_type>,
        QtPrivate::TypeAndForceComplete<const QString &, std::false_type>,
        // method 'cellDoubleClicked'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<int, std::false_type>,
        QtPrivate::TypeAndForceComplete<const QString &, std::false_type>,
        // method 'columnPointedAt'
        QtPrivate::TypeAndForceComplete<void, std::false_type>,
        QtPrivate::TypeAndForceComplete<const QString &, std::false_type>
    >,
    nullptr
} };

// Handles invocation by local id and lookup of an id from a member function pointer. It does not
// check the object's type or the number of entries in _a; both are the caller's duty.
void Grid::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    if (_c == QMetaObject::InvokeMetaMethod) {
        auto *_t = static_cast<Grid *>(_o);
        (void)_t;
        switch (_id) {
        // Arguments start at slot 1. The QString is read in place through its pointer and bound to
        // the const reference parameter, so no copy is made here.
        case 0: _t->cellEdited((*reinterpret_cast< std::add_pointer_t<int>>(_a[1])),(*reinterpret_cast< std::add_pointer_t<QString>>(_a[2]))); break;
        // The third argument, the bool, is in slot 3, so the caller's array needs four entries
        // including the one for the return value.
        case 1: _t->enterPressed((*reinterpret_cast< std::add_pointer_t<int>>(_a[1])),(*reinterpret_cast< std::add_pointer_t<QString>>(_a[2])),(*reinterpret_cast< std::add_pointer_t<bool>>(_a[3]))); break;
        case 2: _t->lineWanted(); break;
        case 3: _t->currentRowChanged((*reinterpret_cast< std::add_pointer_t<int>>(_a[1]))); break;
        case 4: _t->cellClicked((*reinterpret_cast< std::add_pointer_t<int>>(_a[1])),(*reinterpret_cast< std::add_pointer_t<QString>>(_a[2]))); break;
        case 5: _t->cellDoubleClicked((*reinterpret_cast< std::add_pointer_t<int>>(_a[1])),(*reinterpret_cast< std::add_pointer_t<QString>>(_a[2]))); break;
        case 6: _t->columnPointedAt((*reinterpret_cast< std::add_pointer_t<QString>>(_a[1]))); break;
        // An unknown id is ignored without any report to the caller.
        default: ;
        }
    } else if (_c == QMetaObject::IndexOfMethod) {
        // The answer is written through _a[0]. If none of the seven comparisons matches, it is
        // left as it was, which lets a caller carry on with the base class.
        int *result = reinterpret_cast<int *>(_a[0]);
        {
            using _t = void (Grid::*)(int , const QString & );
            // cellEdited, cellClicked and cellDoubleClicked share one pointer type, so the
            // function address decides between ids 0, 4 and 5.
            if (_t _q_method = &Grid::cellEdited; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 0;
                return;
            }
        }
        {
            using _t = void (Grid::*)(int , const QString & , bool );
            if (_t _q_method = &Grid::enterPressed; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 1;
                return;
            }
        }
        {
            using _t = void (Grid::*)();
            if (_t _q_method = &Grid::lineWanted; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 2;
                return;
            }
        }
        {
            using _t = void (Grid::*)(int );
            if (_t _q_method = &Grid::currentRowChanged; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 3;
                return;
            }
        }
        {
            using _t = void (Grid::*)(int , const QString & );
            if (_t _q_method = &Grid::cellClicked; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 4;
                return;
            }
        }
        {
            using _t = void (Grid::*)(int , const QString & );
            if (_t _q_method = &Grid::cellDoubleClicked; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 5;
                return;
            }
        }
        {
            using _t = void (Grid::*)(const QString & );
            if (_t _q_method = &Grid::columnPointedAt; *reinterpret_cast<_t *>(_a[1]) == _q_method) {
                *result = 6;
                return;
            }
        }
    }
}

const QMetaObject *Grid::metaObject() const
{
    // A meta object attached to this particular instance at run time wins over the one shared by
    // the class.
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *Grid::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    // An exact, case-sensitive match is needed; other names go on to QTableView and its bases.
    if (!strcmp(_clname, qt_meta_stringdata_Grid.stringdata0))
        return static_cast<void*>(this);
    return QTableView::qt_metacast(_clname);
}

int Grid::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // After this call the id is relative to Grid, or negative if a base class took the call.
    _id = QTableView::qt_metacall(_c, _id, _a);
    if (_id < 0)
        return _id;
    if (_c == QMetaObject::InvokeMetaMethod) {
        if (_id < 7)
            qt_static_metacall(this, _c, _id, _a);
        // Seven is the number of methods in the integer table. An id of 6 emits columnPointedAt
        // and returns -1, meaning handled; an id of 7 emits nothing here and returns 0, the first
        // id of a subclass.
        _id -= 7;
    } else if (_c == QMetaObject::RegisterMethodArgumentMetaType) {
        // None of the argument types (int, bool, QString) needs late registration, so the reply is
        // an empty QMetaType.
        if (_id < 7)
            *reinterpret_cast<QMetaType *>(_a[0]) = QMetaType();
        _id -= 7;
    }
    return _id;
}

// SIGNAL 0
void Grid::cellEdited(int _t1, const QString & _t2)
{
    // The entries follow the parameter order after the null return slot. The const_casts are
    // needed because the array type is void*, although the string arrives as a const reference.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))), const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t2))) };
    QMetaObject::activate(this, &staticMetaObject, 0, _a);
}

// SIGNAL 1
void Grid::enterPressed(int _t1, const QString & _t2, bool _t3)
{
    // The order row, column, edited must match the slots 1 to 3 that qt_static_metacall reads for
    // id 1.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))), const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t2))), const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t3))) };
    QMetaObject::activate(this, &staticMetaObject, 1, _a);
}

// SIGNAL 2
void Grid::lineWanted()
{
    // Passing null for the array is enough, since there is neither an argument nor a return value
    // to transfer.
    QMetaObject::activate(this, &staticMetaObject, 2, nullptr);
}

// SIGNAL 3
void Grid::currentRowChanged(int _t1)
{
    // The address of the by-value parameter stays valid for the whole activate call, which covers
    // directly connected slots.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))) };
    QMetaObject::activate(this, &staticMetaObject, 3, _a);
}

// SIGNAL 4
void Grid::cellClicked(int _t1, const QString & _t2)
{
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))), const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t2))) };
    // Index 4 must match the position of cellClicked in the signal rows; with another index, the
    // receivers of a different signal would be called.
    QMetaObject::activate(this, &staticMetaObject, 4, _a);
}

// SIGNAL 5
void Grid::cellDoubleClicked(int _t1, const QString & _t2)
{
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))), const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t2))) };
    QMetaObject::activate(this, &staticMetaObject, 5, _a);
}

// SIGNAL 6
void Grid::columnPointedAt(const QString & _t1)
{
    // The column name is the first argument here, so it takes slot 1, whereas the signals that
    // also pass a row have it in slot 2.
    void *_a[] = { nullptr, const_cast<void*>(reinterpret_cast<const void*>(std::addressof(_t1))) };
    QMetaObject::activate(this, &staticMetaObject, 6, _a);
}
// Restores the warning state saved before the tables.
QT_WARNING_POP
QT_END_MOC_NAMESPACE
