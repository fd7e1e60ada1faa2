/*
 * Lets two requests for the list overlap and answers them in the wrong order, to check that the
 * older answer is dropped.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { PublicService, ScreenDevice } from '../../shell/pairing/public.service';
import { UndoToastController } from '../../shell/toasts/undo-toast';
import { LinkedScreensComponent } from './linked-screens.component';

it('keeps a screen that was linked while an older list was on its way', async () => {
  const answers: ((devices: ScreenDevice[]) => void)[] = [];
  // Each request stays open until the test answers it by its index: 0 is the load that starts with
  // `isOn`, 1 the one called by hand.
  const listDevices = () => new Promise<ScreenDevice[]>((answer) => answers.push(answer));
  TestBed.configureTestingModule({ providers: [{ provide: PublicService, useValue: { listDevices } }] });
  const section = TestBed.createComponent(LinkedScreensComponent);
  section.componentRef.setInput('isOn', true);
  section.componentRef.setInput('toast', new UndoToastController());
  section.detectChanges();
  void section.componentInstance['load']();
  answers[1]([{ id: 's', name: 'Counter', last_seen_at: '' }]);
  // The older, empty answer comes last. If it were taken, 'Counter' would vanish from the list.
  answers[0]([]);
  await vi.waitFor(() => expect(section.componentInstance['isLoading']()).toBe(false));
  section.detectChanges();
  expect(section.nativeElement.textContent).toContain('Counter');
});
