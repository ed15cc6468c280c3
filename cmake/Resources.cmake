# quillon_resource_module(TARGET OUTPUT file FOLDERS folder ... [GENERATED folder ...])
# Packs resource folders into one module file (tools/pack_resources.py says what a folder holds);
# a later folder wins over an earlier one. OUTPUT is relative to the folder of the programs:
# Language/Japan gives Language/Japan.res there. The full path is left in the target's property
# MODULE_FILE. GENERATED folders are made by the build and finished when <folder>.done is there.
function(quillon_resource_module target)
    cmake_parse_arguments(arg "" "OUTPUT" "FOLDERS;GENERATED" ${ARGN})
    cmake_path(ABSOLUTE_PATH arg_OUTPUT BASE_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
    set(output ${arg_OUTPUT}.res)
    set(sources)
    foreach(folder IN LISTS arg_FOLDERS)
        quillon_glob(found GLOB_RECURSE ${folder} *)
        list(APPEND sources ${found})
    endforeach()
    foreach(folder IN LISTS arg_GENERATED)
        list(APPEND sources ${folder}.done)
    endforeach()
    # A file that was taken away changes nothing but this list.
    set(list ${CMAKE_CURRENT_BINARY_DIR}/${target}.sources)
    file(CONFIGURE OUTPUT ${list} CONTENT "${sources}")

    set(tool ${PROJECT_SOURCE_DIR}/tools/pack_resources.py)
    add_custom_command(OUTPUT ${output}
        COMMAND python3 ${tool} ${output} ${arg_GENERATED} ${arg_FOLDERS}
        DEPENDS ${tool} ${list} ${sources}
        COMMENT "Packing ${arg_OUTPUT}"
        VERBATIM)
    add_custom_target(${target} ALL DEPENDS ${output})
    set_target_properties(${target} PROPERTIES MODULE_FILE ${output})
endfunction()
