/** Runs a cloud in a process of its own and prints its configuration: `node serve.cjs FOLDER`. */
import { startCloud } from '../start';

void startCloud({ folder: process.argv[2] ?? '', log: console.error }).then(({ configuration }) =>
  console.log(JSON.stringify(configuration)),
);
