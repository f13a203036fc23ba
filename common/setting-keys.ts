/** Lists that screens keep for the whole business as JSON text, each under its key. No other key is stored. */
export const settingKeys = ['Repetitive-Description'] as const;
