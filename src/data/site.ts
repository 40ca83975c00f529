export const APK_PATH = "/downloads/zelvo.apk";
/** The one page that comes with the game. The operator provides the others. */
export const FIELD_GUIDE_PATH = "/field-guide/";

/** The information menu, in order. It shows only those that the server has. */
export const SITE_LINKS = [
  { label: "Download APK", path: APK_PATH },
  { label: "Wiki", path: "/wiki/" },
  { label: "Field Guide", path: FIELD_GUIDE_PATH },
  { label: "Quick Start", path: "/how-to-play/" },
  { label: "About", path: "/about/" },
  { label: "Devices", path: "/devices/" },
  { label: "FAQ", path: "/faq/" },
  { label: "Privacy", path: "/privacy/" },
  { label: "Terms", path: "/terms/" },
  { label: "Refunds", path: "/refunds/" },
  { label: "Contact", path: "/contact/" },
] as const;

/** The operator's page for ordering a roster. The marketplace is open while it exists. */
export const COMMISSIONS_PATH = "/custom-rosters.html";
