// Runs before anything is painted: the page opens in the theme that this device has chosen. The rules of the
// business's own themes are in no stylesheet, so CustomThemesService keeps a copy of them on the device.
(function () {
  try {
    var theme = localStorage.getItem('theme');
    var rules = localStorage.getItem('theme_rules');
    if (rules) {
      var style = document.createElement('style');
      style.id = 'kavro-custom-themes';
      style.textContent = rules;
      document.head.appendChild(style);
    }
    if (theme) document.documentElement.setAttribute('data-theme', theme);
  } catch (error) {
    // A device that keeps no storage opens in the theme of the entry page.
  }
})();
