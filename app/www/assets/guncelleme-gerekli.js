// Written for the old engines that land here: no syntax younger than 2009.
(function () {
  // Both languages need the same keys, since the code below reads them without a fallback.
  var texts = {
    tr: {
      oldTitle: 'Uygulamanın açılması için bir güncelleme gerekiyor',
      oldAndroid:
        'Bu cihazdaki Android System WebView sürümü eski. Play Store\'dan "Android System WebView" ve "Chrome" uygulamalarını güncelledikten sonra Kavro\'u yeniden açabilirsiniz.',
      oldIos:
        "Bu cihazın iOS sürümü eski. Ayarlar > Genel > Yazılım Güncelleme bölümünden iOS'u güncelledikten sonra Kavro'u yeniden açabilirsiniz.",
      oldDesktop:
        'Tarayıcınızın sürümü eski. Tarayıcınızı (Chrome, Edge, Safari veya Firefox) güncelledikten sonra sayfayı yeniden açabilirsiniz.',
      updateWebView: "Android System WebView'i güncelle",
      updateChrome: "Chrome'u güncelle",
      failTitle: 'Uygulama açılamadı',
      failText:
        'İnternet bağlantınızı kontrol edip yeniden deneyebilirsiniz. Sorun sürerse uygulamayı kapatıp yeniden açmayı deneyin.',
      retry: 'Yeniden dene',
      device: 'Cihaz',
      need: 'Gereken en düşük sürüm',
    },
    en: {
      oldTitle: 'An update is needed to open the app',
      oldAndroid:
        'The Android System WebView on this device is out of date. Please update "Android System WebView" and "Chrome" from the Play Store, then open Kavro again.',
      oldIos:
        'The iOS version on this device is out of date. Please update iOS in Settings > General > Software Update, then open Kavro again.',
      oldDesktop:
        'Your browser is out of date. Please update your browser (Chrome, Edge, Safari or Firefox), then open this page again.',
      updateWebView: 'Update Android System WebView',
      updateChrome: 'Update Chrome',
      failTitle: 'The app could not be opened',
      failText:
        'Please check your internet connection and try again. If the problem continues, close the app and open it again.',
      retry: 'Try again',
      device: 'Device',
      need: 'Minimum version',
    },
  };
  // Anything that begins with tr, such as tr-TR, gets Turkish, as does a browser that names no
  // language; the others get English.
  var language =
    String(navigator.language || 'tr')
      .toLowerCase()
      .indexOf('tr') === 0
      ? 'tr'
      : 'en';
  var text = texts[language];
  document.documentElement.lang = language;

  var agent = navigator.userAgent;
  var android = /Android ?([\d.]*)/.exec(agent);
  // An iPad may call itself a Macintosh; more than one touch point tells it from a real Mac.
  var ios = /iPhone|iPad|iPod/.test(agent) || (/Macintosh/.test(agent) && navigator.maxTouchPoints > 1);
  // Matches OS 16_3_1 but not Mac OS X 10_15, so an iPad that poses as a Mac is shown without a
  // version.
  var iosVersion = / OS (\d+(_\d+)*)/.exec(agent);

  // The order matters: an Android WebView also carries Version/ and Safari in its name, so Chrome
  // has to be looked for first.
  function engineName() {
    var found = /Chrome\/(\d+)/.exec(agent);
    if (found) return 'Chrome/WebView ' + found[1];
    found = /Firefox\/([\d.]+)/.exec(agent);
    if (found) return 'Firefox ' + found[1];
    found = /Version\/([\d.]+).*Safari/.exec(agent);
    return found ? 'Safari ' + found[1] : '?';
  }

  // The same features that the check before the application asks for. Where CSS does not exist at
  // all, reading it throws, and that counts as too old.
  function engineIsNewEnough() {
    try {
      return (
        typeof CSS.registerProperty === 'function' && CSS.supports('color', 'color-mix(in oklab, red, blue)')
      );
    } catch (error) {
      return false;
    }
  }

  // Adds the value as a text node, so it is never read as markup, and then uncovers the element.
  // What is not passed through here is left as the page has it.
  function show(id, value, address) {
    var element = document.getElementById(id);
    element.appendChild(document.createTextNode(value));
    if (address) element.href = address;
    element.removeAttribute('hidden');
  }

  var store = 'https://play.google.com/store/apps/details?id=';
  // An engine that passes was not the obstacle, so the page speaks of the connection and offers a
  // way back to the application.
  if (engineIsNewEnough()) {
    show('title', text.failTitle);
    show('text', text.failText);
    show('first', text.retry, '../index.html');
  } else {
    show('title', text.oldTitle);
    // Only Android gets buttons, as its engine is updated from the store; the others are told in
    // words where to look.
    if (android) {
      show('text', text.oldAndroid);
      show('first', text.updateWebView, store + 'com.google.android.webview');
      show('second', text.updateChrome, store + 'com.android.chrome');
    } else {
      show('text', ios ? text.oldIos : text.oldDesktop);
    }
  }

  // On a computer this stays empty and the line begins with the engine.
  var system = android ? 'Android ' + android[1] + ' · ' : '';
  // Turns 16_3_1 into 16.3.1.
  if (ios && iosVersion) system = 'iOS ' + iosVersion[1].replace(/_/g, '.') + ' · ';
  // Puts device, engine and lowest versions on one line, whichever of the two messages is shown.
  show(
    'line',
    text.device +
      ': ' +
      system +
      engineName() +
      ' — ' +
      text.need +
      ': Chrome 111 / Safari 16.4 / Firefox 128',
  );
})();
