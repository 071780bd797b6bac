src/frames_autogen/timestamp: \
  /work/xls/src/CMakeLists.txt \
  /work/xls/src/frames/chooser.cpp \
  /work/xls/src/frames/chooser.h \
  /work/xls/src/frames/printing.cpp \
  /work/xls/src/frames/printing.h \
  /work/xls/src/runtime/runtime.qrc \
  /usr/bin/cmake
