/*
 * Maps the URLs of the specifications to their pages: the list at the root, and below
 * `detail/:uuid` one child for each tab and for the pages that a tab leads to. Angular keeps the
 * detail component while only the child changes, and with it the specification that the component
 * provides.
 */
import type { Routes } from '@angular/router';
import { BuildingPartsPage } from './building-parts/building-parts.page';
import { GeneralDataPage } from './general-data/general-data.page';
import { MaintenanceSchemePage } from './maintenance-scheme/maintenance-scheme.page';
import { NenScorePage } from './nen-score/nen-score.page';
import { Nen2767Page } from './nen2767/nen2767.page';
import { PhotoEditorPage } from './photo-editor/photo-editor.page';
import { ReportsPage } from './reports/reports.page';
import { SectionGroupPage } from './section-group/section-group.page';
import { SectionsPage } from './sections/sections.page';
import { SpecificationDetailPage } from './specification-detail/specification-detail.page';
import { SpecificationsPage } from './specification-list/specifications.page';
import { SurfaceDetailPage } from './surface-detail/surface-detail.page';
import { SurfacePhotosPage } from './surface-photos/surface-photos.page';
import { SurfacesPage } from './surfaces/surfaces.page';
import { WarrantyPage } from './warranty/warranty.page';

/**
 * An empty path matches the start of any URL, but a route without children that leaves segments
 * over counts as no match. The router therefore goes on from the list to `detail/:uuid`, and
 * within the detail from the general data to the other children. The children are flat:
 * `surfaces/:surfaceUuid/photos` stands beside `surfaces/:surfaceUuid`, so opening the photos
 * replaces the surface page and does not nest in it. The paths of the tabs are repeated in
 * `specification-tabs.ts` and have to stay equal.
 */
export const routes: Routes = [
  { path: '', component: SpecificationsPage },
  {
    path: 'detail/:uuid',
    component: SpecificationDetailPage,
    children: [
      { path: '', component: GeneralDataPage },
      { path: 'building-parts', component: BuildingPartsPage },
      { path: 'sections', component: SectionsPage },
      { path: 'sections/group-detail/:groupUuid', component: SectionGroupPage },
      { path: 'surfaces', component: SurfacesPage },
      { path: 'surfaces/:surfaceUuid', component: SurfaceDetailPage },
      { path: 'surfaces/:surfaceUuid/photos', component: SurfacePhotosPage },
      { path: 'surfaces/:surfaceUuid/photos/:photoUuid/edit', component: PhotoEditorPage },
      { path: 'maintenance-scheme', component: MaintenanceSchemePage },
      { path: 'nen2767', component: Nen2767Page },
      { path: 'nen2767/:nenItemUuid', component: NenScorePage },
      { path: 'warranty', component: WarrantyPage },
      { path: 'reports', component: ReportsPage },
    ],
  },
];
