/** The one key, and the one password, that the stand-ins of outside services know. `npm start` prints it. */
export const rightKey = 'demo-key-12345678';
