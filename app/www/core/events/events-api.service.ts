import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../requests/environment';
import { ApiResponse } from '../session/session-records';
import { TokenStorageService } from '../session/token-storage.service';
import { AdisyonNumbers, DeskEvent, DeskEventDetails, adisyonNumbers, deskEvent } from './desk-event';

export interface DeskEventQuery {
  desk_id?: string;
  adisyon_number?: number | string;
  action?: string;
  user?: string;
  start_date?: string;
  end_date?: string;
  page?: number;
  limit?: number;
  sort?: 'asc' | 'desc';
}

export interface DeskEventPage {
  items: DeskEvent[];
  pagination?: { has_next?: boolean };
}

const queryFields = [
  'desk_id',
  'adisyon_number',
  'action',
  'user',
  'start_date',
  'end_date',
  'page',
  'limit',
  'sort',
] as const;

/** Writes down who did what to which desk, and reads it back. */
@Injectable({ providedIn: 'root' })
export class EventsApiService {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(TokenStorageService);

  /** Nobody waits for this, and a line that does not reach the server is lost. */
  track(action: string, details: DeskEventDetails = {}): void {
    const event = deskEvent(this.storage.getRestId(), action, this.resolveUserName(details.user), details);
    if (!event) return;
    this.http.post(`${environment.apiUrl}/events`, event).subscribe({
      error: (error: unknown) => console.error('Event log write failed:', event.action, error),
    });
  }

  fetchByAdisyon(
    adisyonNumber: number | string,
    query: DeskEventQuery = {},
  ): Promise<ApiResponse<DeskEventPage>> {
    return this.fetch('adisyons', adisyonNumber, query);
  }

  fetchByDesk(deskId: string, query: DeskEventQuery = {}): Promise<ApiResponse<DeskEventPage>> {
    return this.fetch('desks', deskId, query);
  }

  extractItems(answer: ApiResponse<DeskEventPage>): DeskEvent[] {
    const items = answer.data?.items;
    return Array.isArray(items) ? items : [];
  }

  hasNextPage(answer: ApiResponse<DeskEventPage>): boolean {
    return !!answer.data?.pagination?.has_next;
  }

  resolveAdisyonNumbers(record: unknown): AdisyonNumbers {
    return adisyonNumbers(record);
  }

  /** The name under which something is recorded: the given one, the staff member's, the owner's. */
  resolveUserName(name?: string | null): string {
    const personnel = this.storage.getPersonnel();
    const user = this.storage.getUser();
    return (
      name?.trim() ||
      personnel?.name ||
      personnel?.full_name ||
      personnel?.email ||
      user?.full_name ||
      user?.email ||
      this.storage.getUserName() ||
      'system'
    );
  }

  private async fetch(
    of: 'adisyons' | 'desks',
    id: number | string,
    query: DeskEventQuery,
  ): Promise<ApiResponse<DeskEventPage>> {
    const restId = this.storage.getRestId();
    const wanted = String(id ?? '').trim();
    if (!restId || !wanted) return { status: false, data: { items: [] } };
    const params: Record<string, string> = { rest_id: restId };
    for (const field of queryFields) {
      const value = String({ sort: 'desc', ...query }[field] ?? '').trim();
      if (value) params[field] = value;
    }
    const url = `${environment.apiUrl}/events/${of}/${encodeURIComponent(wanted)}`;
    return firstValueFrom(this.http.get<ApiResponse<DeskEventPage>>(url, { params }));
  }
}
