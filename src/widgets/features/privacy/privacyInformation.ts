import { PRIVACY_TAGS, type ContentTemplate } from '../../../protocol/contentManagement.ts';
import { templatePage } from '../../../shared/texts/templates.ts';
import { shareService } from '../../app/shareService.ts';
import { slice } from '../../app/store/slice.ts';
import type { Widgets } from '../../app/widgets.ts';
import { readTemplate } from '../contentmanagement/templateRules.ts';

interface Includes {
  data: ContentTemplate[];
  pending: boolean;
  hasFailed?: boolean;
}

const initial: { privacyInformationIncludes: Includes } = {
  privacyInformationIncludes: { data: [], pending: true },
};

export const privacySlice = slice('privacyInformation', initial, {
  REQUEST_PRIVACY_INFORMATION_INCLUDES: () => initial,
  RESPONSE_PRIVACY_INFORMATION_INCLUDES: (_state, { data }: { data?: ContentTemplate[] }) => ({
    privacyInformationIncludes: { data: data ?? [], pending: false, hasFailed: !data },
  }),
});

/** In English where the person's language has none, as the text below it. */
export const getLangugageSpecificTitle = ({ data, title }: ContentTemplate, language: string): string => {
  const titleIn = (code: string) => data.find((entry) => entry.language === code)?.title;
  return titleIn(language) || titleIn('en') || title;
};

/** Fetches the texts of the privacy page, and shares links to them. */
export function createPrivacyInformation(
  needs: Pick<
    Widgets,
    'restClient' | 'widgetsStore' | 'translationService' | 'platformService' | 'shellBridge' | 'createLogger'
  >,
) {
  const { restClient, widgetsStore, translationService, platformService } = needs;
  const logger = needs.createLogger('Privacy Information');

  async function fetchIncludes(): Promise<ContentTemplate[]> {
    const answer = await restClient.call('GET /api/contentmanagement/tag/:tag', {
      tag: PRIVACY_TAGS.included,
    });
    const data = 'data' in answer && Array.isArray(answer.data) ? answer.data : [];
    return data.filter(Boolean).map(readTemplate);
  }

  return {
    async requestPrivacyInformationIncludes(): Promise<void> {
      widgetsStore.dispatch(privacySlice.action('REQUEST_PRIVACY_INFORMATION_INCLUDES'));
      const data = await fetchIncludes().catch((error: unknown) => void logger.error(error));
      widgetsStore.dispatch(privacySlice.action('RESPONSE_PRIVACY_INFORMATION_INCLUDES', { data }));
    },

    sharePrivacyInformation(title: string): void {
      const t = translationService.get();
      const appName = widgetsStore.getState().settings.appName ?? '';
      const record = {
        message: t('privacyInformation.share.text'),
        subject: t('privacyInformation.share.subject', { '{{appName}}': appName }),
        url: templatePage(platformService.host.url, title),
        chooserTitle: t('privacyInformation.share.chooserTitle'),
      };
      void shareService({ ...needs, logger }, record);
    },
  };
}
