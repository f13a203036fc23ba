import { Agent, request } from 'node:http';
import { packedType } from '../../common/packed-type';
import { middle } from './figures';

/** Calls to the running server: a GET without a body, a POST with one. Files come as they are, in a buffer. */
export function connect(url: string, headers: Record<string, string>) {
  // One connection that stays open, as a browser's does; `fetch` would cost as much as the server's answer.
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });

  function call<T>(path: string, body?: unknown): Promise<T> {
    return new Promise((answer, fail) => {
      const method = body === undefined ? 'GET' : 'POST';
      const type = body === undefined ? {} : { 'content-type': 'application/json' };
      const sent = request(
        `${url}/api/${path}`,
        { agent, method, headers: { accept: packedType, ...headers, ...type } },
        (response) => {
          const parts: Buffer[] = [];
          response.on('data', (part) => parts.push(part));
          response.on('end', () => {
            const whole = Buffer.concat(parts);
            if (response.statusCode !== 200) fail(new Error(`${path}: ${response.statusCode} ${whole}`));
            else answer(response.headers['content-type']?.includes('json') ? JSON.parse(String(whole)) : whole);
          });
        },
      );
      sent.on('error', fail);
      sent.end(body === undefined ? undefined : JSON.stringify(body));
    });
  }

  return { call, close: () => agent.destroy() };
}

/** The middle one of many times, the first ones left out. */
export async function time(work: () => Promise<unknown>, rounds = 40): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < rounds; i++) {
    const from = performance.now();
    await work();
    if (i >= Math.floor(rounds * 0.375)) times.push(performance.now() - from);
  }
  return middle(times);
}
