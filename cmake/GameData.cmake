# Lays out the packaged data folder beside bin/. Its entries are links, so edited art shows without a build.
set(data ${PROJECT_BINARY_DIR}/data)
file(MAKE_DIRECTORY ${data}/font)

file(GLOB assets CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/*)
foreach(asset ${assets})
    cmake_path(GET asset FILENAME name)
    file(CREATE_LINK ${asset} ${data}/${name} SYMBOLIC)
endforeach()

# Answers the font file that the game asks for with one of the system's.
function(zuriv_font name system_file)
    find_file(FONT_${system_file} ${system_file} REQUIRED
              PATHS /usr/share/fonts /usr/share/fonts/truetype PATH_SUFFIXES nanum dejavu)
    file(CREATE_LINK ${FONT_${system_file}} ${data}/font/${name} SYMBOLIC)
endfunction()

zuriv_font(RixHeadGulimB.ttf NanumSquareRoundB.ttf)
zuriv_font(NanumGothic.ttf NanumGothic.ttf)
zuriv_font(NanumGothicBold.ttf NanumGothicBold.ttf)
zuriv_font(Fallback.ttf DejaVuSans.ttf)

# The string table is made from the readable texts, for the game and for everything that runs on the stage.
set(texts ${PROJECT_SOURCE_DIR}/assets/texts/strings.ini)
file(MAKE_DIRECTORY ${data}/data_client)
add_custom_command(OUTPUT ${data}/data_client/ADD_ALL
    COMMAND make_string_table ${texts} ${data}/data_client/ADD_ALL
    DEPENDS make_string_table ${texts}
    COMMENT "Making the string table")
add_custom_target(string_table DEPENDS ${data}/data_client/ADD_ALL)
add_dependencies(zuriv string_table)
cmake_language(DEFER CALL add_dependencies test_support string_table)

# Art that the game would refuse fails the build.
set(art_folders ${PROJECT_SOURCE_DIR}/assets/spr ${PROJECT_SOURCE_DIR}/tests/data/spr)
list(TRANSFORM art_folders APPEND /* OUTPUT_VARIABLE art_patterns)
file(GLOB_RECURSE art CONFIGURE_DEPENDS ${art_patterns})
add_custom_command(OUTPUT art.checked
    COMMAND check_art ${art_folders}
    COMMAND ${CMAKE_COMMAND} -E touch art.checked
    DEPENDS check_art ${art}
    COMMENT "Checking the art")
add_custom_target(art ALL DEPENDS art.checked)
