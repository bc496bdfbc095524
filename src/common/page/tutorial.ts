/** Takes away the buttons of the tutorial where its script has not loaded: they would do nothing. */
export const hideMissingTutorial = (): void => {
  document.body.classList.toggle("no-tutorial", !("TovikTutorial" in globalThis));
};
