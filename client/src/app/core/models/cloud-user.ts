export class CloudUser {
  version = '';
}
