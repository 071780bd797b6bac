# CMake generated Testfile for 
# Source directory: /work/xls
# Build directory: /work/xls/build-r
# 
# This file includes the relevant testing commands required for 
# testing this directory and lists subdirectories to be tested as well.
subdirs("src")
subdirs("tests")
