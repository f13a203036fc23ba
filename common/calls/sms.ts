import { post } from './describe';
import { list } from './parts';

export const sms = { 'export/smsMessages': post({ loadOptions: list.loadOptions }) };
