# Lays out the packaged data folder beside bin/. Its entries are links, so edited art shows without a build. They name
# the folder as all users know it.
set(data ${PROJECT_BINARY_DIR}/data)
file(REMOVE_RECURSE ${data}/spr)
file(MAKE_DIRECTORY ${data}/font ${data}/spr ${data}/data_client)
add_custom_target(game_data ALL)
file(CREATE_LINK "${real_folder}/assets/settings.ini" ${data}/settings.ini SYMBOLIC)

# A folder of art sources, one for each screen, becomes the animation file of its name.
file(GLOB_RECURSE art CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/spr/* ${PROJECT_SOURCE_DIR}/tests/data/spr/*)
file(GLOB entries ${PROJECT_SOURCE_DIR}/assets/spr/*)
foreach(entry ${entries})
    cmake_path(GET entry FILENAME name)
    file(CREATE_LINK "${real_folder}/assets/spr/${name}" ${data}/spr/${name} SYMBOLIC)
    file(GLOB sources RELATIVE ${PROJECT_SOURCE_DIR}/assets ${entry}/*.z4spr)
    if(sources AND EXISTS ${entry}.z4spr)
        message(FATAL_ERROR "assets/spr/${name}.z4spr belongs into the folder of that name")
    elseif(sources)
        list(JOIN sources "\", \"" list)
        file(WRITE ${data}/spr/${name}.z4spr "{\"join\": [\"${list}\"]}\n")
    endif()
endforeach()

# Answers the font file that the game asks for with one of the system's.
function(zuriv_font name system_file)
    find_file(FONT_${system_file} ${system_file} REQUIRED
              PATHS /usr/share/fonts /usr/share/fonts/truetype PATH_SUFFIXES nanum dejavu droid freefont)
    file(CREATE_LINK ${FONT_${system_file}} ${data}/font/${name} SYMBOLIC)
endfunction()

zuriv_font(RixHeadGulimB.ttf NanumSquareRoundB.ttf)
zuriv_font(NanumGothic.ttf NanumGothic.ttf)
zuriv_font(NanumGothicBold.ttf NanumGothicBold.ttf)
zuriv_font(NanumBarunGothic.ttf NanumBarunGothic.ttf)
zuriv_font(Ideographs.ttf DroidSansFallbackFull.ttf)
zuriv_font(Fallback.ttf DejaVuSans.ttf)
zuriv_font(OtherLetters.ttf FreeSerif.ttf)

# The string table is made from the readable texts, one file for each subsystem.
file(GLOB texts CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/texts/*.ini)
add_custom_command(OUTPUT ${data}/data_client/ADD_ALL
    COMMAND make_string_table ${data}/data_client/ADD_ALL ${texts}
    DEPENDS make_string_table ${texts}
    COMMENT "Making the string table" VERBATIM)
add_custom_target(string_table DEPENDS ${data}/data_client/ADD_ALL)
add_dependencies(game_data string_table)

# Art that the game would refuse fails the build.
add_custom_command(OUTPUT art.checked
    COMMAND check_art ${data}/spr ${PROJECT_SOURCE_DIR}/tests/data/spr
    COMMAND ${CMAKE_COMMAND} -E touch art.checked
    DEPENDS check_art ${art}
    COMMENT "Checking the art" VERBATIM)
add_custom_target(art ALL DEPENDS art.checked)

# The static data files are made from tables, which are checked against each other, the texts and the art.
file(CREATE_LINK "${real_folder}/assets/sgf" ${data}/sgf SYMBOLIC)
file(GLOB_RECURSE tables CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/tables/*.txt ${PROJECT_SOURCE_DIR}/assets/sgf/*)
target_include_directories(make_data_files PRIVATE classes)
add_custom_command(OUTPUT ${data}/data_common/item.dat
    COMMAND make_data_files ${PROJECT_SOURCE_DIR}/assets ${data}
    DEPENDS make_data_files ${tables} ${texts} ${art}
    COMMENT "Making the data files" VERBATIM)

add_custom_command(OUTPUT ${data}/Sound/CLICK.wav
    COMMAND make_sounds ${PROJECT_SOURCE_DIR}/assets/sounds.txt ${data}/Sound
    DEPENDS make_sounds ${PROJECT_SOURCE_DIR}/assets/sounds.txt
    COMMENT "Making the sounds" VERBATIM)

target_include_directories(make_word_filter PRIVATE classes)
add_custom_command(OUTPUT ${data}/data_client/filterW2.bcd
    COMMAND make_word_filter ${PROJECT_SOURCE_DIR}/assets/forbidden_words.txt ${data}/data_client/filterW2.bcd
    DEPENDS make_word_filter ${PROJECT_SOURCE_DIR}/assets/forbidden_words.txt
    COMMENT "Making the word filter" VERBATIM)
add_custom_target(tables_and_sounds
    DEPENDS ${data}/data_common/item.dat ${data}/Sound/CLICK.wav ${data}/data_client/filterW2.bcd)
add_dependencies(game_data tables_and_sounds)
