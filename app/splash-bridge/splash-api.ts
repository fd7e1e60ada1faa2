/** What the shell offers the page of its splash window. */
export interface SplashApi {
  /** Empty when unknown. */
  version: string;
  onState(callback: (state: Partial<SplashState>) => void): void;
  /** Open the application without waiting for the download. */
  later(): void;
}

export interface SplashState {
  text: string;
  /** From 0 to 1, or null while nobody knows how long it takes. */
  progress: number | null;
  /** Offers to open the application without waiting. */
  later?: boolean;
}
