// Runs before the application: an engine too old for it gets a page that says what to update.
(function () {
  var ok = false;
  try {
    ok =
      !!window.CSS &&
      typeof CSS.registerProperty === 'function' &&
      CSS.supports('color', 'color-mix(in oklab, red, blue)');
  } catch (error) {
    ok = false;
  }
  if (!ok) location.replace('assets/guncelleme-gerekli.html');
})();
