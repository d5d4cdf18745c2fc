/** Removes the still picture that covers the app until its own splash has drawn. */
export function hideSystemSplash(): void
