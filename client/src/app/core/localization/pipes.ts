/** The kit shows texts and numbers too, so the pipes live there. */
export * from '@kit/localization/pipes';
