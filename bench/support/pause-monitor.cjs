// The program, printing every pause of its desktop process's event loop that exceeds 10 ms.
const { join } = require('node:path');

let last = performance.now();
setInterval(() => {
  const now = performance.now();
  if (now - last > 10) console.log(`paused for ${now - last} ms`);
  last = now;
}, 1).unref();

require(join(__dirname, '../../out/desktop/main.js'));
