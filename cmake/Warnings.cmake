# -Wno-restrict: GCC 12 warns wrongly about joined strings.
add_compile_options(-Wall -Wextra $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>
  $<$<COMPILE_LANGUAGE:CXX>:-Wno-deprecated-enum-enum-conversion>
  $<$<COMPILE_LANGUAGE:CXX>:-Wno-deprecated-enum-float-conversion>)
if(TW_WERROR)
  add_compile_options(-Werror)
endif()
