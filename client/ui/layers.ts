/** The one table of stacking levels. What is higher lies on top; style sheets repeat these numbers. */
export const LAYERS = {
  searchSuggestions: 100,
  dropdown: 1200,
  modal: 10_000,
  sidePanel: 10_000,
  mobileMenuBackdrop: 10_019,
  mobileMenu: 10_020,
  modalOverlay: 12_000,
  offerForm: 12_020,
  challengeDialogs: 12_030,
  offerFormMobile: 12_040,
  floatingProductSearch: 12_040,
  picker: 12_050,
  offerConfiguration: 12_060,
  colorPanel: 12_060,
  listPanel: 13_000,
  alertDialog: 200_000,
  downloads: 2_147_482_000,
  splash: 2_147_483_000,
  updateBanner: 2_147_483_001,
  dragPreview: 2_147_483_647,
  iosTopStrip: 2_147_483_647,
} as const;

export type Layer = keyof typeof LAYERS;
