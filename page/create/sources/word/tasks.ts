import mammoth from 'mammoth';

export const wordTasks = {
  /** Pictures are inlined as data URLs. The HTML is not sanitized. */
  async toHtml(file: Blob): Promise<string> {
    const { value } = await mammoth.convertToHtml({ arrayBuffer: await file.arrayBuffer() });
    return value;
  },
};
