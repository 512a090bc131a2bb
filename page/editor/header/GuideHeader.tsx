import { useReadOnly } from '../open-guide';
import { Description } from './Description';
import { GuideOptions } from './GuideOptions';
import { Tags } from './Tags';
import { Title } from './Title';

/** What the guide says about itself. */
export function GuideHeader() {
  const isReadOnly = useReadOnly();
  return (
    <section data-guide-section className="card flex flex-col gap-2 p-6">
      <Title />
      <Tags />
      {!isReadOnly && <GuideOptions />}
      <Description />
    </section>
  );
}
