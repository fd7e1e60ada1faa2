/** One spelling for everything that a person may type: IŞIK, Işık and isik are the same. */
export const foldTurkish = (text: string): string =>
  text
    .trim()
    .toLocaleLowerCase('tr')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .replaceAll('ı', 'i');
