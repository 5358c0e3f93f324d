// Toma el lugar de las páginas oficiales de las leyes en una compu de desarrollo que no llega a ellas:
//   VAREMO_PAGINAS="reforma, diputados negada" npm start -- --ejemplo
import { alcanza } from '../../app/cimientos/nube/principal/red.ts';
import { SITIOS, type Sitio } from './paginas.ts';
import { abrirPaginas, FALLAS, type Falla } from './servidor.ts';

const OFICIAL = 'https://www.diputados.gob.mx/LeyesBiblio/index.htm';

/** Contesta si lo tomó. */
export async function suplirPaginas(entorno: NodeJS.ProcessEnv): Promise<boolean> {
  const { VAREMO_SITIO_DIPUTADOS: dicha, VAREMO_PAGINAS: como = '' } = entorno;
  if (dicha || (!como && (await alcanza(OFICIAL)))) return false;
  const paginas = await abrirPaginas();
  for (const pedido of como.split(',')) {
    const [sitio = '', falla = ''] = pedido.trim().split(/\s+/);
    if (sitio === 'reforma') paginas.reformada = true;
    else if (Object.hasOwn(SITIOS, sitio) && Object.hasOwn(FALLAS, falla))
      paginas.fallas[sitio as Sitio] = falla as Falla;
  }
  paginas.soltar();
  Object.assign(entorno, paginas.entorno);
  return true;
}
