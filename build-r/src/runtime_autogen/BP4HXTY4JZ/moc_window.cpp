/****************************************************************************
** Meta object code from reading C++ file 'window.h'
**
** Created by: The Qt Meta Object Compiler version 68 (Qt 6.4.2)
**
** WARNING! All changes made in this file will be lost!
*****************************************************************************/

#include <memory>
#include "../../../../src/runtime/window.h"
#include <QtGui/qtextcursor.h>
#include <QtCore/qmetatype.h>
#if !defined(Q_MOC_OUTPUT_REVISION)
#error "The header file 'window.h' doesn't include <QObject>."
#elif Q_MOC_OUTPUT_REVISION != 68
#error "This file was generated using the moc from 6.4.2. It"
#error "cannot be used with the include files from this version of Qt."
#error "(The moc has changed too much.)"
#endif

#ifndef Q_CONSTINIT
#define Q_CONSTINIT
#endif

// Registers two widget classes, Window and HintLine, with Qt's meta-object system. Neither
// declares signals, slots or properties here, so their tables hold little more than the class name
// and a link to the base class, and calls by method id pass straight through to that base. What
// the classes gain is their own identity for metaObject, qt_metacast and qobject_cast.
QT_BEGIN_MOC_NAMESPACE
QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED
namespace {
// One offset and length pair precedes the class name, which takes six letters and a null.
struct qt_meta_stringdata_Window_t {
    uint offsetsAndSizes[2];
    char stringdata0[7];
};
// Adds the 8 bytes of the pair array (with 4-byte uint), so the name at text offset 0 is found at
// byte 8.
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_Window_t::offsetsAndSizes) + ofs), len 
Q_CONSTINIT static const qt_meta_stringdata_Window_t qt_meta_stringdata_Window = {
    {
        QT_MOC_LITERAL(0, 6)   // "Window"
    },
    "Window"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// All counts are zero, so readers stop at the header and no rows follow it.
Q_CONSTINIT static const uint qt_meta_data_Window[] = {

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

// The address of this object identifies the class, and qobject_cast walks the parent links from
// it. The metatype list has the class as its single entry.
Q_CONSTINIT const QMetaObject Window::staticMetaObject = { {
    QMetaObject::SuperData::link<QWidget::staticMetaObject>(),
    qt_meta_stringdata_Window.offsetsAndSizes,
    qt_meta_data_Window,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_Window_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<Window, std::true_type>
    >,
    nullptr
} };

// Has to exist because staticMetaObject stores its address, even though there is nothing to
// dispatch.
void Window::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    (void)_o;
    (void)_id;
    (void)_c;
    (void)_a;
}

const QMetaObject *Window::metaObject() const
{
    // Being virtual, this returns the most derived class's meta object even through a QWidget
    // pointer.
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *Window::qt_metacast(const char *_clname)
{
    // A null name gets a null result before strcmp, which must not receive a null pointer.
    if (!_clname) return nullptr;
    if (!strcmp(_clname, qt_meta_stringdata_Window.stringdata0))
        return static_cast<void*>(this);
    return QWidget::qt_metacast(_clname);
}

int Window::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // QWidget handles its own ids; the remainder is returned as it is, because Window contributes
    // none.
    _id = QWidget::qt_metacall(_c, _id, _a);
    return _id;
}
namespace {
struct qt_meta_stringdata_HintLine_t {
    uint offsetsAndSizes[2];
    char stringdata0[9];
};
#define QT_MOC_LITERAL(ofs, len) \
    uint(sizeof(qt_meta_stringdata_HintLine_t::offsetsAndSizes) + ofs), len 
Q_CONSTINIT static const qt_meta_stringdata_HintLine_t qt_meta_stringdata_HintLine = {
    {
        QT_MOC_LITERAL(0, 8)   // "HintLine"
    },
    "HintLine"
};
#undef QT_MOC_LITERAL
} // unnamed namespace

// Same shape as the table of Window; the class name index 0 refers to the string block of
// HintLine, not to a shared one.
Q_CONSTINIT static const uint qt_meta_data_HintLine[] = {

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

// The chain continues at QLabel, so the signals and properties of a label stay available on a
// HintLine.
Q_CONSTINIT const QMetaObject HintLine::staticMetaObject = { {
    QMetaObject::SuperData::link<QLabel::staticMetaObject>(),
    qt_meta_stringdata_HintLine.offsetsAndSizes,
    qt_meta_data_HintLine,
    qt_static_metacall,
    nullptr,
    qt_incomplete_metaTypeArray<qt_meta_stringdata_HintLine_t,
        // Q_OBJECT / Q_GADGET
        QtPrivate::TypeAndForceComplete<HintLine, std::true_type>
    >,
    nullptr
} };

void HintLine::qt_static_metacall(QObject *_o, QMetaObject::Call _c, int _id, void **_a)
{
    (void)_o;
    (void)_id;
    (void)_c;
    (void)_a;
}

const QMetaObject *HintLine::metaObject() const
{
    return QObject::d_ptr->metaObject ? QObject::d_ptr->dynamicMetaObject() : &staticMetaObject;
}

void *HintLine::qt_metacast(const char *_clname)
{
    if (!_clname) return nullptr;
    // A match ends the search; otherwise QLabel compares the name with its own and passes it
    // further up.
    if (!strcmp(_clname, qt_meta_stringdata_HintLine.stringdata0))
        return static_cast<void*>(this);
    return QLabel::qt_metacast(_clname);
}

int HintLine::qt_metacall(QMetaObject::Call _c, int _id, void **_a)
{
    // If a method is added to this class, the base result will need the negative check and the
    // subtraction of a local count before it is returned.
    _id = QLabel::qt_metacall(_c, _id, _a);
    return _id;
}
// Closes the warning scope, so code after this point is compiled with the previous settings.
QT_WARNING_POP
QT_END_MOC_NAMESPACE
