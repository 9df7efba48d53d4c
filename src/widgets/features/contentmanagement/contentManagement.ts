import type { SavedWork } from '../../../protocol/bridge.ts';
import type { ContentAnswer, ContentTemplate, PreviewRequest } from '../../../protocol/contentManagement.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { dataOf } from '../../../shared/requests/RequestError.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { holds } from '../../../shared/rules/versions.ts';
import { slice } from '../../app/store/slice.ts';
import type { Widgets } from '../../app/widgets.ts';
import { readTemplate } from './templateRules.ts';

interface ContentManagement {
  /** The list or one template is being loaded. */
  isLoading: boolean;
  contents: Pick<ContentTemplate, '_id' | 'title'>[];
  content: ContentTemplate | null;
  /** The id of the template that the editor opens. */
  selectedContent?: string;
  contentLoadingError?: unknown;
  resetInProgress?: boolean;
  buildPreviewInProgress?: boolean;
}

const initial: ContentManagement = { isLoading: false, contents: [], content: null };

const loaded =
  <Field extends 'contents' | 'content'>(field: Field) =>
  (state: ContentManagement, answer: ContentAnswer<ContentManagement[Field]>): ContentManagement => ({
    ...state,
    ...(answer.success && { [field]: answer.data }),
    contentLoadingError: answer.success ? undefined : (answer.error ?? true),
    isLoading: false,
  });

export const contentSlice = slice('contentManagement', initial, {
  REQUEST_GET_CONTENTS: (state) => ({ ...state, isLoading: true }),
  RESPONSE_GET_CONTENTS: loaded('contents'),
  SELECT_CONTENT: (state, selectedContent: string) => ({ ...state, selectedContent, content: null }),
  // The template before must not be edited in the place of one that fails to come.
  REQUEST_CONTENT_BY_ID: (state) => ({
    ...state,
    isLoading: true,
    content: null,
    contentLoadingError: undefined,
  }),
  RESPONSE_CONTENT_BY_ID: loaded('content'),
  REQUEST_RESET: (state) => ({ ...state, resetInProgress: true }),
  RESPONSE_RESET: (state) => ({ ...state, resetInProgress: false }),
  REQUEST_BUILD_PREVIEW: (state) => ({ ...state, buildPreviewInProgress: true }),
  RESPONSE_BUILD_PREVIEW: (state) => ({ ...state, buildPreviewInProgress: false }),
});

const { action } = contentSlice;

/** The template that this tab has opened last. Its screen's route doesn't name it. */
const LATEST = 'content-template';

/** The name under which an edit of the template is kept. */
export const keptName = (id: string): string => `template ${id}`;

export const isTooComplex = (error: unknown): boolean =>
  fieldsOf(fieldsOf(dataOf(error)).error).fileToComplex === true;

/** What the screens of the content management ask of the server. */
export function createContentManagementActions({
  restClient: { call, ended },
  widgetsStore: { dispatch },
  createLogger,
}: Pick<Widgets, 'restClient' | 'widgetsStore' | 'createLogger'>) {
  const logger = createLogger('ContentManagement Actions');
  let latestLoad = 0;

  /** Never rejects. A body that doesn't say `success` is a failure too. */
  async function unwrap<Data>(
    request: Promise<ContentAnswer<Data>>,
    read = (data: Data) => data,
  ): Promise<ContentAnswer<Data>> {
    try {
      const answer = await request;
      return answer.success
        ? { success: true, data: read(answer.data) }
        : { success: false, error: answer.error };
    } catch (error) {
      logger.error(error);
      return { success: false, error };
    }
  }

  /** Reads a template as the server has it now. */
  async function getTemplate(id: string): Promise<ContentTemplate | undefined> {
    const answer = await unwrap(call('GET /api/contentmanagement/:id', { id }), readTemplate);
    return answer.success ? answer.data : undefined;
  }

  /** False when it was not stored. An answer that doesn't say so counts as a success. */
  const updateContent = (template: ContentTemplate, work: SavedWork): Promise<boolean> =>
    surely(
      async () => {
        const answer = await call('POST /api/contentmanagement', { body: template, work });
        const isStored = fieldsOf(answer).success !== false;
        if (!isStored) logger.error(answer);
        return isStored;
      },
      {
        async find() {
          const now = await getTemplate(template._id);
          return now?.tags.length === template.tags.length && holds(now, template);
        },
      },
    ).catch((error: unknown) => {
      logger.error(error);
      return false;
    });

  return {
    getTemplate,
    updateContent,
    selectContent(id: string) {
      sessionStorage.setItem(LATEST, id);
      dispatch(action('SELECT_CONTENT', id));
    },
    /**
     * Opens the latest template again when a person comes back to the editor in a fresh page. Returns false when there
     * is none to open.
     */
    selectLatest(): boolean {
      const id = sessionStorage.getItem(LATEST);
      if (id) dispatch(action('SELECT_CONTENT', id));
      return id !== null;
    },

    async getContents(): Promise<void> {
      const load = ++latestLoad;
      dispatch(action('REQUEST_GET_CONTENTS'));
      const answer = await unwrap(call('GET /api/contentmanagement'), (list) => list.filter(Boolean));
      if (load === latestLoad) dispatch(action('RESPONSE_GET_CONTENTS', answer));
    },

    async requestContentById(id: string): Promise<void> {
      const load = ++latestLoad;
      dispatch(action('REQUEST_CONTENT_BY_ID'));
      await ended(keptName(id));
      const answer = await unwrap(call('GET /api/contentmanagement/:id', { id }), readTemplate);
      if (load === latestLoad) dispatch(action('RESPONSE_CONTENT_BY_ID', answer));
    },

    async resetContent(template: ContentTemplate, work: SavedWork): Promise<boolean> {
      dispatch(action('REQUEST_RESET'));
      const isStored = await updateContent(template, work);
      dispatch(action('RESPONSE_RESET'));
      return isStored;
    },

    async buildPreview(body: PreviewRequest): Promise<ContentAnswer<string>> {
      dispatch(action('REQUEST_BUILD_PREVIEW'));
      const preview = await unwrap(call('POST /api/contentmanagement/preview', { body }), String);
      dispatch(action('RESPONSE_BUILD_PREVIEW'));
      return preview;
    },
  };
}
