// Lo que falló y la aplicación contó sola: su tarjeta, lo que se mandó, y la que halló el asistente.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { armar } from '../../app/soporte/diagnostico/comun/armar.ts';
import {
  ejemplo as deLaCompu,
  EJEMPLO_RECIBIDO,
} from '../../app/soporte/diagnostico/comun/ejemplo.ts';
import { paraVer } from '../../app/soporte/diagnostico/comun/ver.ts';
import { ejemplo } from '../../app/soporte/fallas/comun/ejemplo.ts';
import { diagnosticoDe } from '../../app/soporte/fallas/comun/palabras.ts';
import {
  anotar,
  conAviso,
  formaDe,
  loMandado,
  mandadasDe,
  porVer,
} from '../../app/soporte/fallas/comun/registro.ts';
import type { TipoDeFalla } from '../../app/soporte/fallas/comun/registros.ts';
import { foto as deLasFallas } from '../../app/soporte/fallas/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

/** Una falla de ese tipo, ya contada. */
function contada(tipo: TipoDeFalla) {
  const falla = ejemplo(tipo);
  const { datos, ...suyo } = diagnosticoDe(falla);
  const compu = { ...deLaCompu('comentario').diagnostico.datos, linux: 'Varemo: lista' };
  const app = ['10:20:02 fila: arrancó un papel', '10:31:47 fila: el papel no terminó'];
  const { diagnostico } = armar({ app, ...suyo, datos: { ...compu, ...datos } });
  const previa = paraVer(diagnostico, { revisor: true });
  const { clave } = falla;
  const contada = { origen: suyo.origen, previa, envio: EJEMPLO_RECIBIDO };
  return { clave, registro: conAviso(anotar(formaDe(null), falla, ''), clave, contada) };
}

const papel = contada('papel');
const delAsistente = contada('asistente');

export const fallas: Escena = {
  nombre: 'fallas',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await enLasDos(corrida, async sufijo => {
      deLasFallas.mandada = loMandado(papel.registro, papel.clave);
      await js(una => window.mostrarFallaActualizacion(una), porVer(papel.registro));
      await js(() => document.querySelector('#falla-actualizacion')!.scrollIntoView());
      await pantalla(corrida, 'falla-papel', 'lo puedes volver a pedir', sufijo);
      await clicEn('#falla-actualizacion-ver');
      await pantalla(corrida, 'falla-mandada', 'Esto es lo que se mandó a Varemo', sufijo);
      await clicEn('#diagnostico-mandar');

      deLasFallas.mandada = loMandado(delAsistente.registro, delAsistente.clave);
      const partes = mandadasDe(delAsistente.registro, null);
      const mientras = { horas: null, partes, espera: [], gasto: null, solo: 'fallas' } as const;
      delPanel.visor = { ...PANEL, mientras };
      await js('varemo.visor().then(pintarVisor)');
      await pantalla(corrida, 'falla-asistente', 'Se mandó a Varemo una falla', sufijo);
      delPanel.visor = null;
      await js('varemo.visor().then(pintarVisor)');
    });
    deLasFallas.mandada = null;
  },
};
