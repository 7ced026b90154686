# Our own content, made by programs in assets/ and shared by all presets of this checkout:
#   data/      the application's read-only folder; data/resources/ holds the packaged resources, movies among them
#   content/   what the content server offers, under the paths that the game asks for
#   new/       files that are being written (assets/writing.py)
set(ZOL_ASSETS ${CMAKE_SOURCE_DIR}/build/assets)

# The system's own Python has the packages of packages.txt; another one earlier in PATH may not.
find_program(ZOL_PYTHON python3 PATHS /usr/bin NO_DEFAULT_PATH REQUIRED)

add_custom_target(assets) # all of them

# Target `name` runs COMMAND in this folder whenever a file that DEPENDS names (globs) has changed; all builds need it.
# Only one preset at a time makes them.
#   zol_assets(sounds COMMAND ${ZOL_PYTHON} make.py ${ZOL_ASSETS}/content/sounds DEPENDS *.py)
function(zol_assets name)
    cmake_parse_arguments(arg "" "" "COMMAND;DEPENDS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${arg_DEPENDS})
    string(MD5 names "${sources}") # when one is deleted none is newer, but the command is another one
    set(done ${ZOL_ASSETS}/${name}.done)
    set(memory MALLOC_MMAP_MAX_=0 MALLOC_TRIM_THRESHOLD_=4000000000) # memory stays with the process: sounds take half the time
    add_custom_command(
        OUTPUT ${done}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${ZOL_ASSETS}/data/resources ${ZOL_ASSETS}/content ${ZOL_ASSETS}/new
        COMMAND flock ${ZOL_ASSETS}/${name}.lock
                ${CMAKE_COMMAND} -E env TMPDIR=${ZOL_ASSETS}/new SOURCES=${names} ${memory} ${arg_COMMAND}
        COMMAND ${CMAKE_COMMAND} -E touch ${done}
        DEPENDS ${sources} ${CMAKE_SOURCE_DIR}/assets/writing.py
        WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}
        COMMENT "Making ${name}"
        VERBATIM)
    add_custom_target(${name} ALL DEPENDS ${done})
    add_dependencies(assets ${name})
endfunction()
