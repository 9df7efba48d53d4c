// Shows every piece of the control kit with sample data.
import { serve } from './serve.mjs';

await serve({ config: 'kit/vite.config.ts', page: '/kit/index.html', data: 'data/kit' });
