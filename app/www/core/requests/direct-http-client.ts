import { HttpBackend, HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';

/** Requests past the chain: no token, no renewal, no toast, no loading indicator, no log. */
@Injectable({ providedIn: 'root' })
export class DirectHttpClient extends HttpClient {
  constructor() {
    super(inject(HttpBackend));
  }
}
