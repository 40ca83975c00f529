// Runs ahead of the game, as a classic script that browsers without modules understand too.

/** Tests the newest features of the language that the game uses. Browsers with these have the others as well. */
function isSupported(): boolean {
  try {
    /(?<!a)b/;
  } catch {
    return false;
  }
  return "toSorted" in Array.prototype;
}

if (!isSupported()) {
  const notice = document.createElement("p");
  notice.setAttribute("role", "alert");
  notice.style.cssText = `
    position: fixed; top: 0; left: 0; box-sizing: border-box; width: 100%; height: 100%; margin: 0; padding: 40vh 24px 0;
    color: #f4f0df; background: #0f0b1e; font: 18px/1.5 sans-serif; text-align: center`;
  notice.textContent = "This browser is too old for Zelvo: update it, or play in another one.";
  document.body.appendChild(notice);
  // Keeps the game from loading.
  window.stop();
}
