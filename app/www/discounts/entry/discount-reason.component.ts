/*
 * Lets a person pick one of the written reasons, add a note, or type the reason alone where none
 * are written. Everything is stored in the parent's `DiscountDraft`; only the search text and
 * whether the note is open live here. After each change `chosen` tells the parent, and Enter in
 * the note is passed on through `entered`. Nothing is applied from here.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  OnInit,
  booleanAttribute,
  computed,
  effect,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { DiscountDraft } from './discount-draft';

/** More reasons than these are not seen at a glance. */
const MANY = 8;
/**
 * Limits what can be typed into the field, and is shown beside the count. A note set from
 * elsewhere is not shortened by it.
 */
const NOTE_LENGTH = 140;

/** Why: one tap where the business has written its reasons down. */
@Component({
  selector: 'app-discount-reason',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ArrowKeysDirective, EmptyStateComponent, LineIconComponent, TranslatePipe],
  template: `
    @let hasReasons = draft().reasons().length > 0;
    @if (isMissing()) {
      <p class="field-error" role="alert">
        {{
          (hasReasons ? 'ORDERS_V2.DISCOUNT.REASON_REQUIRED' : 'ORDERS_V2.ALERTS.DISCOUNT_REASON_REQUIRED')
            | translate
        }}
      </p>
    }
    @if (draft().reasons().length > MANY) {
      <input
        #search
        type="search"
        class="input"
        [placeholder]="'ORDERS_V2.DISCOUNT.REASON_SEARCH' | translate"
        [attr.aria-label]="'ORDERS_V2.DISCOUNT.REASON_SEARCH' | translate"
        [value]="query()"
        (input)="query.set(search.value)"
      />
    }
    @if (hasReasons) {
      <div class="reasons" appArrowKeys>
        @for (reason of found(); track reason) {
          @let isChosen = reason === draft().reason().preset;
          <button type="button" class="choice" [attr.aria-pressed]="isChosen" (click)="choose(reason)">
            <span class="words">{{ reason }}</span>
            @if (isChosen) {
              <app-line-icon name="check" />
            }
          </button>
        } @empty {
          <app-empty-state kind="search" size="sm" [title]="'ORDERS_V2.DISCOUNT.REASON_EMPTY' | translate" />
        }
      </div>
    }
    @if (noteOpen() || !hasReasons) {
      <label class="field">
        <span class="field-label">
          {{ (hasReasons ? 'ORDERS_V2.DISCOUNT.NOTE_LABEL' : 'ORDERS_V2.DISCOUNT.REASON_TITLE') | translate }}
        </span>
        <input
          #note
          class="input"
          autocomplete="off"
          [maxLength]="NOTE_LENGTH"
          [placeholder]="
            (hasReasons ? 'ORDERS_V2.DISCOUNT.NOTE_PLACEHOLDER' : 'ORDERS_V2.DISCOUNT.REASON_PLACEHOLDER')
              | translate
          "
          [value]="draft().reason().note"
          (input)="write(note.value)"
          (keydown.enter)="entered.emit()"
        />
        <span class="field-hint figures">{{ draft().reason().note.length }}/{{ NOTE_LENGTH }}</span>
      </label>
    } @else {
      <button type="button" class="btn btn-quiet self-start" (click)="noteOpen.set(true)">
        <app-line-icon name="note" />
        {{ 'ORDERS_V2.DISCOUNT.NOTE_ADD' | translate }}
      </button>
    }
  `,
  styleUrls: ['./choices.css', './discount-reason.component.css'],
})
export class DiscountReasonComponent implements OnInit {
  readonly draft = input.required<DiscountDraft>();
  /**
   * Set by the parent after an attempt without a reason. The message depends on whether there are
   * reasons to choose from.
   */
  readonly isMissing = input(false, { transform: booleanAttribute });
  /** There is a reason now. */
  readonly chosen = output<void>();
  readonly entered = output<void>();

  private readonly note = viewChild<ElementRef<HTMLElement>>('note');

  /**
   * Templates see only members of the class, so the two constants are repeated here.
   */
  protected readonly MANY = MANY;
  protected readonly NOTE_LENGTH = NOTE_LENGTH;
  /**
   * Matters only while there are written reasons. Without them the field is shown anyway.
   */
  protected readonly noteOpen = signal(false);
  protected readonly query = signal('');
  protected readonly found = computed(() => {
    const query = this.query().trim().toLocaleLowerCase('tr');
    return this.draft()
      .reasons()
      .filter((reason) => reason.toLocaleLowerCase('tr').includes(query));
  });

  constructor() {
    // Runs whenever the field appears, whether by a tap on the button or because there are no
    // reasons. While the field is absent there is nothing to focus.
    effect(() => this.note()?.nativeElement.focus());
  }

  ngOnInit(): void {
    // Whoever comes with a reason wants to say more.
    this.noteOpen.set(!!this.draft().reasonText());
  }

  protected choose(reason: string): void {
    // The draft changes before the parent hears of it, so whoever handles `chosen` already finds
    // the new reason there.
    this.draft().choosePreset(reason);
    this.chosen.emit();
  }

  protected write(note: string): void {
    // It stays when reasons to choose from arrive.
    this.noteOpen.set(true);
    // Only the note is replaced, and a chosen preset stays beside it. The new object makes the
    // signal notify its readers, which a change inside the old one would not.
    this.draft().reason.update((reason) => ({ ...reason, note }));
    this.chosen.emit();
  }
}
