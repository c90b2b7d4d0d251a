// Runs right after the notice's markup: the build writes it into the page itself.
import { openUpdateNotice } from '../update-notice/page-half.ts';

openUpdateNotice();
