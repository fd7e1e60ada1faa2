import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { SessionTerminationRequest } from './session-records';

/** Where anyone who meets a dead session says so; only `AuthService` listens and ends it. */
@Injectable({ providedIn: 'root' })
export class SessionTerminationService {
  private readonly requests = new Subject<SessionTerminationRequest>();
  readonly termination$ = this.requests.asObservable();

  request(request: SessionTerminationRequest): void {
    this.requests.next(request);
  }
}
