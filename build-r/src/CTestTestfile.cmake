# CMake generated Testfile for 
# Source directory: /work/xls/src
# Build directory: /work/xls/build-r/src
# 
# This file includes the relevant testing commands required for 
# testing this directory and lists subdirectories to be tested as well.
