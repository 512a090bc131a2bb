import { languageOptions } from '#model/guide/languages';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from '../open-guide';
import { guideStyles, handleStyleChange, handleTranslateGuide } from './rewrite';
import { languageOf } from './run-task';
import { useIsRunning } from './state';

export function TranslateMenu() {
  const { t } = useTranslation();
  const language = useGuide(languageOf);
  const isTranslating = useIsRunning('translation');
  const name = languageOptions.find(({ value }) => value === language)?.label ?? language;
  return (
    <Menu
      button={(props) => (
        <Button
          {...props}
          kind="quiet"
          small
          icon="language"
          title={t('creator.languageLabel')}
          busy={isTranslating}
          // It takes what the others leave of the toolbar's row, so that a narrow window needs no second one.
          className="max-w-max min-w-0 grow-1000 basis-28"
        >
          <span className="min-w-0 truncate">{name}</span>
          <Icon name="expand_more" />
        </Button>
      )}
    >
      {languageOptions.map(({ value, label }) => (
        <MenuItem
          key={value}
          checked={value === language}
          shortcut={value === language ? '•' : undefined}
          onSelect={() => void handleTranslateGuide(value)}
        >
          {label}
        </MenuItem>
      ))}
    </Menu>
  );
}

export function StyleMenu() {
  const { t } = useTranslation();
  const isStyling = useIsRunning('style');
  return (
    <Menu
      button={(props) => (
        <IconButton
          {...props}
          small
          icon="auto_fix_high"
          title={t('style.changeStyle')}
          busy={isStyling}
        />
      )}
    >
      {guideStyles.map((style) => (
        <MenuItem key={style} onSelect={() => void handleStyleChange(style)}>
          {t(`style.${style}`)}
        </MenuItem>
      ))}
    </Menu>
  );
}
