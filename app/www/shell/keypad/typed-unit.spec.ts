/*
 * Renders a host component with a currency amount and a percentage, and compares the text of both
 * for three languages.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { setCurrentLocale } from '../../core/languages/current-locale';
import { TypedUnitComponent } from './typed-unit.component';

@Component({
  imports: [TypedUnitComponent],
  template: `<app-typed-unit>12</app-typed-unit>|<app-typed-unit percent>12</app-typed-unit>`,
})
class TypedComponent {}

// The locale is set outside the component, so it would carry over into the next test.
afterEach(() => setCurrentLocale('tr'));

it.each([
  ['tr', '₺12|%12'],
  ['en', '₺12|12%'],
  ['fr', '12\u00a0₺|12\u00a0%'],
])('puts the signs of what is typed where %s has them', (language, shown) => {
  setCurrentLocale(language);
  const fixture = TestBed.createComponent(TypedComponent);
  fixture.detectChanges();
  // Only plain spaces go, which the template may bring; the no-break space of French belongs to
  // the sign and must stay.
  expect((fixture.nativeElement as HTMLElement).textContent.replace(/ /g, '')).toBe(shown);
});
