# quillon_resource_module(TARGET OUTPUT file FOLDERS folder ...)
# Packs resource folders into one module file (tools/pack_resources.py says what a folder holds).
# OUTPUT is relative to the folder of the programs: Language/Japan gives Language/Japan.res there.
# The full path is left in the target's property MODULE_FILE.
function(quillon_resource_module target)
    cmake_parse_arguments(arg "" "OUTPUT" "FOLDERS" ${ARGN})
    set(output ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${arg_OUTPUT}.res)
    set(sources)
    foreach(folder IN LISTS arg_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*)
        list(APPEND sources ${found})
    endforeach()
    set(tool ${PROJECT_SOURCE_DIR}/tools/pack_resources.py)
    add_custom_command(OUTPUT ${output}
        COMMAND python3 ${tool} ${output} ${arg_FOLDERS}
        DEPENDS ${tool} ${sources}
        VERBATIM)
    add_custom_target(${target} ALL DEPENDS ${output})
    set_target_properties(${target} PROPERTIES MODULE_FILE ${output})
endfunction()
