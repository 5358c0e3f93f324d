// Una versión nueva: su letrero según lo que pase en la compu, «Lo nuevo de Varemo», lo que cambió y la hora de la noche.
import { avisoCorto, paraVer } from '../../app/soporte/actualizar/comun/aviso.ts';
import { novedadesDe, queCambio } from '../../app/soporte/actualizar/comun/cambios.ts';
import { ejemplo, ejemploTrabajo } from '../../app/soporte/actualizar/comun/ejemplo.ts';
import { letrero } from '../../app/soporte/actualizar/comun/letrero.ts';
import { ejemploLoNuevo } from '../../app/soporte/actualizar/comun/lonuevo.ts';
import type { VersionState } from '../../app/soporte/actualizar/comun/registros.ts';
import { conLateral, type Escena, enHoja, enLasDos, hasta, pantalla } from '../escena.ts';
import { enSuParte } from '../parte_cuenta.ts';

const [NUEVA, ANTES] = ['0.6.0', '0.5.0'];
const NOCHE = 'La actualización de noche';

/** La versión ya bajada, con lo que trabaje y los segundos que falten. */
function estado(caso: string, trabaja = '', cuenta: number | null = null): VersionState {
  const revisada = ejemplo(caso);
  const trabajo = ejemploTrabajo(trabaja);
  const como = { automatica: true, bajada: true, ocupado: trabajo.ocupado };
  const aviso = { ...revisada, ...paraVer(revisada, como) };
  const suyo = letrero(revisada, {
    ...{ automatica: true, bajada: true, version: null, esperando: false, plataforma: 'darwin' },
    ...{ trabajo, cuenta, novedades: novedadesDe(ejemploLoNuevo(), NUEVA) },
  });
  return { ...aviso, corto: avisoCorto(aviso, como), letrero: suyo && { ...suyo, mostrar: true } };
}

const LETREROS = [
  ['version-letrero', 'Actualizar ahora', estado('nueva')],
  ['version-letrero-ocupada', 'Le faltan unos 12 minutos', estado('nueva', 'papel')],
  ['version-cuenta', 'Varemo se reinicia para actualizarse', estado('nueva', '', 20)],
  ['version-actualiza', 'ya no sirve con la nube de Varemo', estado('obligatoria')],
] as const;

export const version: Escena = {
  nombre: 'version',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await enLasDos(corrida, async sufijo => {
      for (const [nombre, dice, suyo] of LETREROS) {
        await js('pintarVersion()');
        await js(uno => window.pintarVersion(uno), suyo);
        await pantalla(corrida, nombre, dice, sufijo);
      }
      await js('pintarVersion()');
      await conLateral(corrida, () =>
        enHoja(corrida, '#lonuevo-boton', 'lonuevo', async () => {
          await hasta(js, `!!document.getElementById('lonuevo-version')`);
          await pantalla(corrida, 'lo-nuevo', 'Lo pediste tú · C-012', sufijo);
        }),
      );
      await js(
        cambio => window.mostrarQueCambio(cambio),
        queCambio(ANTES, NUEVA, ejemploLoNuevo()),
      );
      await js(() => document.querySelector('#que-cambio')!.scrollIntoView({ block: 'center' }));
      await pantalla(corrida, 'que-cambio', 'Ya tienes Varemo 0.6.0', sufijo);
      await clicEn('#que-cambio-listo');
      await enSuParte(corrida, NOCHE, 'De 3 a 5 de la mañana', async () => {
        await clicEn('.noche-fila [aria-label="Una hora después"]');
        await pantalla(corrida, 'tu-cuenta-noche', 'De 4 a 6 de la mañana', sufijo);
      });
    });
    await js('varemo.version().then(pintarVersion)');
  },
};
