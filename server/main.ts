import { buildApp } from './app';
import { isLocal, readSettings } from './settings';

const settings = readSettings(process.env);
const app = await buildApp(settings);
const address = await app.listen({ host: settings.host, port: settings.port });
console.log(`Ledgora is ready: ${address}`);
if (isLocal(settings)) console.log(`Its mails and messages stay here: ${address}/api/outbox`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => void app.close().then(() => process.exit(0)));
}
