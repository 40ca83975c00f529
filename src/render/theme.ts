/** The colours of the device's controls. */
export const THEME = {
  bg: "#fcfcfc",
  header: "#fcfcfc",
  accent: "#3daee9",
  text: "#232629",
  textDim: "#707d8a",
  border: "#cdd1d7",
  danger: "#da4453",
  success: "#27ae60",
  amber: "#d89416",
  /** Background fills. */
  selected: "#eaf8f4",
  hovered: "#e7f7ff",
} as const;
