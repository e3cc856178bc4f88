import { Directive, inject, input, TemplateRef } from '@angular/core';
import type { PagedList } from './paged-list';

interface RowContext<Row> {
  $implicit: Row;
}

/** How a list shows a row: `<app-row *appRow="let account of list">`. Naming the list gives the row its type. */
@Directive({ selector: '[appRow]' })
export class RowDirective<Row extends object> {
  readonly template = inject<TemplateRef<RowContext<Row>>>(TemplateRef);
  readonly appRowOf = input.required<PagedList<Row> | readonly Row[]>();

  static ngTemplateContextGuard<Row extends object>(
    _: RowDirective<Row>,
    _context: unknown,
  ): _context is RowContext<Row> {
    return true;
  }
}
