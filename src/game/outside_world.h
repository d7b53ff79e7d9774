#pragma once

// Connects the game to the machine or the page that it runs on. The program's arguments tell what
// this build is for: --tags=web,english
void open_outside_world(int argc, char** argv);
