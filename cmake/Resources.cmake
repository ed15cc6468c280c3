# quillon_resource_module(TARGET OUTPUT file FOLDERS folder ... [SKINS set ...])
# Packs resource folders into one module file (tools/pack_resources.py says what a folder holds).
# OUTPUT is relative to the folder of the programs: Language/Japan gives Language/Japan.res there.
# SKINS adds pictures that the build draws (resources/skin).
# The full path is left in the target's property MODULE_FILE.
function(quillon_resource_module target)
    cmake_parse_arguments(arg "" "OUTPUT" "FOLDERS;SKINS" ${ARGN})
    set(output ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${arg_OUTPUT}.res)
    set(sources)
    foreach(folder IN LISTS arg_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*)
        list(APPEND sources ${found})
    endforeach()
    foreach(skin IN LISTS arg_SKINS)
        list(APPEND arg_FOLDERS ${CMAKE_BINARY_DIR}/skin/${skin})
        list(APPEND sources ${CMAKE_BINARY_DIR}/skin/${skin}.done)
    endforeach()
    set(tool ${PROJECT_SOURCE_DIR}/tools/pack_resources.py)
    add_custom_command(OUTPUT ${output}
        COMMAND python3 ${tool} ${output} ${arg_FOLDERS}
        DEPENDS ${tool} ${sources}
        VERBATIM)
    add_custom_target(${target} ALL DEPENDS ${output})
    foreach(skin IN LISTS arg_SKINS)
        add_dependencies(${target} skin_${skin})
    endforeach()
    set_target_properties(${target} PROPERTIES MODULE_FILE ${output})
endfunction()
