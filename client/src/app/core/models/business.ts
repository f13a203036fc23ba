export class Business {
  key = '';
}
