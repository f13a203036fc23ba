import type { FastifyInstance } from 'fastify';
import type { Origin } from './own-address';
import type { Services } from './services';

type Job = (services: Services, origin: Origin) => void;
const jobs: Job[] = [];

/** Registers a job that an area does by itself. The job asks `services.clock` whether something is due. */
export function everyMinute(job: Job): void {
  jobs.push(job);
}

/** Runs the jobs every minute, for as long as the server listens. */
export function startTimers(app: FastifyInstance, services: Services): void {
  const origin = { server: app, protocol: 'http', host: new URL(app.listeningOrigin).host };
  const timer = setInterval(() => {
    for (const job of jobs) {
      try {
        job(services, origin);
      } catch (error) {
        console.error('A timed job failed', error);
      }
    }
  }, 60_000);
  app.server.on('close', () => clearInterval(timer));
}
