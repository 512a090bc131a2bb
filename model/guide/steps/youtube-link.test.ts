/*
 * Tests two matchers of different strictness: one finds an id anywhere in a link, the other judges
 * the whole text.
 */
import { expect, test } from 'vitest';
import { extractYoutubeVideoId, isYoutubeUrl, publicYoutubeHosts } from './youtube-link';

const id = 'abc-DEF_123';

// Exactly eleven characters are taken, so the trailing "456" is dropped and a ten-character id
// gives null.
test.each([
  [`https://www.youtube.com/watch?v=${id}`, id],
  [`https://m.youtube.com/watch?list=x&v=${id}456&t=3`, id],
  [`youtube.com/embed/${id}?start=4`, id],
  [`https://youtube.com/user/anna/${id}`, id],
  [`https://youtu.be/${id}`, id],
  [`https://youtube.com/other/${id}`, null],
  ['https://youtu.be/0123456789', null],
  [`https://example.com/watch?v=${id}`, null],
  [undefined, null],
])('the video id of %s is %s', (url, expected) => {
  expect(extractYoutubeVideoId(url)).toBe(expected);
});

// Trailing blanks pass as part of the path, but a leading blank, capitals or an empty path fail.
test.each([
  ['youtu.be/x', true],
  ['https://www.youtube.com/watch?v=x  ', true],
  [' https://youtube.com/x', false],
  ['https://m.youtube.com/x', false],
  ['https://YouTube.com/x', false],
  ['https://youtube.com.example.org/x', false],
  ['https://youtube.com/', false],
])('"%s" may be imported: %s', (text, expected) => {
  expect(isYoutubeUrl(text, publicYoutubeHosts)).toBe(expected);
});
