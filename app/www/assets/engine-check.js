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

// Televisions and customers' displays have nobody to reload them: when the application has not come through, because the
// network was not up yet, they ask for it again.
(function () {
  if (!/^\/(screen|display)$/.test(location.pathname)) return;
  var check = setInterval(function () {
    if (document.querySelector('.screen')) return clearInterval(check);
    fetch(location.href, { cache: 'no-store' }).then(
      function (answer) {
        if (answer.ok) location.reload();
      },
      function () {
        // Not yet.
      },
    );
  }, 20000);
})();
