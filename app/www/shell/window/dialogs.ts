import {
  ApplicationRef,
  Injectable,
  InputSignalWithTransform,
  OutputRef,
  Type,
  createComponent,
  inject,
  inputBinding,
  outputBinding,
  reflectComponentType,
} from '@angular/core';
import { SessionStore } from '../../core/session/session-stores';
import { ConfirmService } from './confirm.service';

/** A component with an `app-window` inside. It emits `confirmed` with an answer, or `closed` without one, or both. */
interface Dialog {
  closed: OutputRef<void>;
}

/** A plain yes, which is `output<void>()`, arrives as true. */
type Answer<D> = D extends { confirmed: OutputRef<infer A> } ? ([A] extends [void] ? true : A) : never;

/**
 * Types don't tell an input with a default from a required one, and a forgotten `pay` must not compile. So every
 * input has to be given, except those that may be undefined: `input<boolean>()`.
 */
type Inputs<D> = Partial<AllInputs<D>> & {
  [K in keyof AllInputs<D> as undefined extends AllInputs<D>[K] ? never : K]: AllInputs<D>[K];
};
type AllInputs<D> = { [K in keyof D as [InputValue<D[K]>] extends [never] ? never : K]: InputValue<D[K]> };
type InputValue<Field> = Field extends () => infer Read
  ? Field extends InputSignalWithTransform<Read, infer Value>
    ? Value
    : never
  : never;

/**
 * Opens a window for a flow that goes on with the answer. What only a button opens may stand in its template
 * instead.
 */
@Injectable({ providedIn: 'root' })
export class Dialogs implements SessionStore {
  private readonly application = inject(ApplicationRef);
  private readonly confirm = inject(ConfirmService);
  private readonly dismissals = new Set<() => void>();

  /** Resolves with what the window confirmed, or with null when it was dismissed. */
  async open<D extends Dialog>(component: Type<D>, inputs: Inputs<D>): Promise<Answer<D> | null> {
    const { promise, resolve } = Promise.withResolvers<Answer<D> | null>();
    const dismiss = () => resolve(null);
    // One that works while it is open answers through a function that it was given.
    const hasAnswer = reflectComponentType(component)?.outputs.some(
      ({ propName }) => propName === 'confirmed',
    );
    const confirmed = (answer?: Answer<D>) => resolve(answer ?? (true as Answer<D>));
    const window = createComponent(component, {
      environmentInjector: this.application.injector,
      bindings: [
        ...Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
        outputBinding('closed', () => queueMicrotask(dismiss)), // An answer may follow in the same breath.
        ...(hasAnswer ? [outputBinding('confirmed', confirmed)] : []),
      ],
    });
    this.application.attachView(window.hostView);
    // Drawn at once: on a busy till the next key may come before the next frame, and is meant for this window.
    window.changeDetectorRef.detectChanges();
    this.dismissals.add(dismiss);
    const answer = await promise;
    this.dismissals.delete(dismiss);
    window.destroy(); // What the person saw stays until it has moved out of sight.
    return answer;
  }

  /** Nobody signs in below a question about the business of before. */
  sessionEnded(): void {
    this.closeAll();
  }

  /** Dismisses all windows and questions, so every flow that waits for one ends. */
  closeAll(): void {
    this.confirm.answer(false);
    for (const dismiss of this.dismissals) dismiss();
  }
}
