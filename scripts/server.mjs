// Builds the local server where it has changed, and runs it in this process.
import { pathToFileURL } from 'node:url';
import { buildServer, root } from './steps.mjs';

process.chdir(root);
await import(pathToFileURL(buildServer()).href);
