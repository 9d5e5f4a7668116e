set_source_files_properties(${dir}/WorkspaceUtilities.cpp PROPERTIES
  COMPILE_DEFINITIONS TW_VERSION="${PROJECT_VERSION}")
