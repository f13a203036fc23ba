import { HttpService } from './http.service';

/** Where an address leads that the server has named. The page may be hosted elsewhere. */
export const serverAddress = (address: string) => new URL(address, new URL(HttpService.apiUrl, location.href)).href;
