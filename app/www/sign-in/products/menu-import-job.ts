/** The server's work on an uploaded menu, as it tells about it. */
export interface MenuImportJob {
  /** "running", "finished" or "error". */
  status: string;
  stage?: string;
  percent?: number;
  /** Products added. */
  basarili?: number;
  /** Rows refused. */
  hatali?: number;
  /** What went wrong with the file as a whole. */
  hata?: string;
  hatalar?: { row?: number; name?: string; hata?: string }[];
}
