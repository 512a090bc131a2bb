/** How many characters a guide file may have that the OS opens with the program. The library imports longer ones. */
export const maxOpenedFileLength = 50 * 1024 * 1024;
