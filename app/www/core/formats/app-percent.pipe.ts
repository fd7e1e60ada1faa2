import { Pipe, PipeTransform } from '@angular/core';
import { formatAppPercent } from './app-number';

/** A percentage as the interface's language writes it. Impure, so that it follows a change of language. */
@Pipe({ name: 'appPercent', pure: false })
export class AppPercentPipe implements PipeTransform {
  transform(value: unknown): string {
    return formatAppPercent(value);
  }
}
