/** The endings of documents, which are saved to the default export folder without a prompt. */
export const documentEndings = ['.pdf', '.docx', '.pptx', '.html', '.md'] as const;

export type DocumentEnding = (typeof documentEndings)[number];

export type DocumentFileName = `${string}${DocumentEnding}`;
