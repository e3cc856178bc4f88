/** A template or an attachment that can go into a report. */
export interface ReportDocument {
  id: number;
  name: string;
  /** Where its file is downloaded. */
  url: string;
}

/** A chapter that a report has or leaves out. */
export interface ReportChapter {
  id: string;
  /** Translation key. */
  name: string;
  repgen_param: string;
  value: boolean;
}

/** What a report is made of. */
export interface ReportRequest {
  specificationId: number;
  template: ReportDocument;
  reportChapters: ReportChapter[];
  /** In their order. */
  attachments: ReportDocument[];
}

/** What the generator has to say of a report that it made. */
export interface RepgenWarning {
  type: string;
  summary?: string;
  description?: string;
}

export interface RepgenAnswer {
  warnings?: RepgenWarning[];
}

export interface ReportEmail {
  to: string;
  cc: string;
  bcc: string;
  subject: string;
  content: string;
  report_uuid: string;
}
