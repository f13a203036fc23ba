import { resolve } from 'node:path';

export interface Settings {
  host: string;
  port: number;
  /** Where the databases, pictures and attachments lie. */
  dataFolder: string;
  /** The built client; empty when the client is served elsewhere. */
  clientFolder: string;
  /** Origins of clients that are served elsewhere, such as the phones' app: "https://app.example.com". */
  clientOrigins: string[];
  /** Another server on this machine passes visitors on, who may then look like whoever sits here. */
  behindProxy?: boolean;
  /**
   * Only the scripts of tests and bench set it: the captcha's digits go to the outbox, and the limits on attempts
   * are lifted.
   */
  forTests: boolean;
}

/** Only whoever sits at this machine reaches the server. */
export function isLocal({ host, behindProxy }: Settings): boolean {
  return !behindProxy && ['127.0.0.1', '::1', 'localhost'].includes(host);
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  return {
    host: env['LEDGORA_HOST'] || '127.0.0.1',
    port: Number(env['LEDGORA_PORT'] || 4200),
    dataFolder: resolve(env['LEDGORA_DATA'] || 'data'),
    clientFolder: resolve(env['LEDGORA_CLIENT'] || 'dist/client'),
    clientOrigins: (env['LEDGORA_CLIENT_ORIGINS'] ?? '')
      .split(',')
      .map((origin) => origin.trim().replace(/\/$/, ''))
      .filter(Boolean),
    // Whoever writes "true" or "yes" means it too, and must not be left without the protection.
    behindProxy: !['', '0', 'false', 'no'].includes(env['LEDGORA_BEHIND_PROXY'] ?? ''),
    forTests: env['LEDGORA_FOR_TESTS'] === '1',
  };
}
