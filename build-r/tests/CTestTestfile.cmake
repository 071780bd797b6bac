# CMake generated Testfile for 
# Source directory: /work/xls/tests
# Build directory: /work/xls/build-r/tests
# 
# This file includes the relevant testing commands required for 
# testing this directory and lists subdirectories to be tested as well.
add_test([=[books]=] "/work/xls/build-r/bin/test_books")
set_tests_properties([=[books]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[costing]=] "/work/xls/build-r/bin/test_costing")
set_tests_properties([=[costing]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[decimal]=] "/work/xls/build-r/bin/test_decimal")
set_tests_properties([=[decimal]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[grid]=] "/work/xls/build-r/bin/test_grid")
set_tests_properties([=[grid]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[renaming]=] "/work/xls/build-r/bin/test_renaming")
set_tests_properties([=[renaming]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[rows]=] "/work/xls/build-r/bin/test_rows")
set_tests_properties([=[rows]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[words]=] "/work/xls/build-r/bin/test_words")
set_tests_properties([=[words]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[xls]=] "/work/xls/build-r/bin/test_xls")
set_tests_properties([=[xls]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[xls_big]=] "/work/xls/build-r/bin/test_xls_big")
set_tests_properties([=[xls_big]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
add_test([=[xls_libreoffice]=] "/work/xls/build-r/bin/test_xls_libreoffice")
set_tests_properties([=[xls_libreoffice]=] PROPERTIES  ENVIRONMENT "QT_QPA_PLATFORM=offscreen" TIMEOUT "600" _BACKTRACE_TRIPLES "/work/xls/tests/CMakeLists.txt;12;add_test;/work/xls/tests/CMakeLists.txt;0;")
