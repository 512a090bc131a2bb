// Runs before npm start and npm test. Keep the syntax old: it must reach its message on any Node.

/** The versions that Vite runs on. @param {string} version */
function isSupportedNode(version) {
  const [major = 0, minor = 0] = version.split('.').map(Number);
  return (major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major > 22;
}

if (require.main === module && !isSupportedNode(process.versions.node)) {
  console.error(`Node.js ${process.versions.node} is too old: install 22.12 or later (or 20.19).`);
  process.exit(1);
}

module.exports = { isSupportedNode };
