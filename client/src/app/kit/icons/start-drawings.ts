// The drawings that signed-out pages and notices use; the first page carries them.
export { default as agent } from '@tabler/icons/outline/user-star.svg';
export { default as alert } from '@tabler/icons/outline/alert-circle.svg';
export { default as check } from '@tabler/icons/outline/check.svg';
export { default as close } from '@tabler/icons/outline/x.svg';
export { default as code } from '@tabler/icons/outline/message-2-code.svg';
export { default as email } from '@tabler/icons/outline/mail.svg';
export { default as eye } from '@tabler/icons/outline/eye.svg';
export { default as 'eye-off' } from '@tabler/icons/outline/eye-off.svg';
export { default as key } from '@tabler/icons/outline/key.svg';
export { default as phone } from '@tabler/icons/outline/phone.svg';
export { default as refresh } from '@tabler/icons/outline/refresh.svg';
export { default as success } from '@tabler/icons/outline/circle-check.svg';
export { default as user } from '@tabler/icons/outline/user.svg';
export { default as volume } from '@tabler/icons/outline/volume.svg';
export { default as warning } from '@tabler/icons/outline/alert-triangle.svg';
export { default as world } from '@tabler/icons/outline/world.svg';
