// Reads paths of GLB files, one a line, and writes a line for each that breaks the standard: its path, a tab, what is wrong.
const fs = require('fs');
const path = require('path');
const validator = require(path.join(__dirname, '../../build/npm/node_modules/gltf-validator'));

const files = fs.readFileSync(0, 'utf8').split('\n').filter(Boolean);
(async () => {
  for (const file of files) {
    const report = await validator.validateBytes(new Uint8Array(fs.readFileSync(file)), { maxIssues: 100 }).catch(String);
    if (typeof report === 'string') {
      console.log(`${file}\t${report}`);
      continue;
    }
    const errors = report.issues.messages.filter((issue) => issue.severity === 0);
    if (errors.length > 0) {
      console.log(`${file}\t${errors[0].message} (${errors[0].pointer ?? errors[0].code}; ${report.issues.numErrors} errors in all)`);
    }
  }
})();
