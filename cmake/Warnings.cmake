# -Wno-restrict: GCC 12 warns wrongly about joined strings.
add_compile_options(-Wall -Wextra -Wno-restrict
  $<$<COMPILE_LANGUAGE:CXX>:-Wno-deprecated-enum-enum-conversion>
  $<$<COMPILE_LANGUAGE:CXX>:-Wno-deprecated-enum-float-conversion>)
if(TW_WERROR)
  add_compile_options(-Werror)
endif()
