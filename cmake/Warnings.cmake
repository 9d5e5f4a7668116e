# -Wno-restrict: GCC 12 warns wrongly about joined strings.
add_compile_options(-Wall -Wextra -Wno-restrict -Wno-deprecated-enum-enum-conversion
                    -Wno-deprecated-enum-float-conversion)
if(TW_WERROR)
  add_compile_options(-Werror)
endif()
