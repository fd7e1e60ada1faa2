/** What each deployment sets when the shell is built (see tools/build-desktop.ts). */
declare const KAVRO_DESKTOP: {
  /** Where the update feed lies; empty for a build that does not update itself. */
  updateHost: string;
  /** The installer's application id, by which Windows groups our windows. */
  applicationId: string;
};

export const deployment = KAVRO_DESKTOP;
