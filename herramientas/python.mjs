// El Python con que se revisa lo que es de Python: el de la compu que trae los paquetes del plugin.
import { buscarPython } from '../app/cimientos/programas/principal/paquetes.mjs';

export const python = () =>
  process.env.VAREMO_PYTHON || buscarPython(process.env.PATH ?? '').completo || 'python3';
