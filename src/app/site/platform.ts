/**
 * Tells the Android app, known by its bridge or its user agent, from ordinary browsers on Android.
 */
export interface Platform {
  userAgent: string;
  hasWidgetBridge: boolean;
}

export function isAndroidAppShell({ userAgent, hasWidgetBridge }: Platform): boolean {
  return hasWidgetBridge || /ZelvoAndroid\//i.test(userAgent);
}

export function isAndroidBrowser(platform: Platform): boolean {
  return /Android/i.test(platform.userAgent) && !isAndroidAppShell(platform);
}
