import { expect, test } from 'vitest';
import { serializeContent } from './serialize';

test.each([
  '',
  'a &amp; b&nbsp;<p>c</p>',
  '<p><img width="3" src="data:,one" alt="a">b<a><img src="data:,two"></a></p><img>',
  '<img src="data:,&quot; onerror=&quot;a&amp;<b>"><img src="data:,plain">',
])('the content %j is serialized as the browser does it', (html) => {
  const element = new DOMParser().parseFromString(html, 'text/html').body;
  expect(serializeContent(element)).toBe(element.innerHTML);
});
