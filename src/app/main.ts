import { showLoadingOverlay } from "./loading-overlay";

showLoadingOverlay("Loading Zelvo");
