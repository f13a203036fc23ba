/**
 * Lists that screens keep as JSON text, each under its key, and whose they are: everybody's, the administrators' to
 * change, or each member's own. No other key is stored.
 */
export const settingOwners = {
  'Repetitive-Description': 'everybody',
  quickAccess: 'admins',
  quickAccessCustom: 'member',
} as const;

export type SettingKey = keyof typeof settingOwners;
export const settingKeys = Object.keys(settingOwners) as SettingKey[];
