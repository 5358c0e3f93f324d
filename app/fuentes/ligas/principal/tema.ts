import { enOneDrive } from '../../../auditorias/lista/principal/en_onedrive.ts';
import { sinEsperar } from '../../../auditorias/lista/principal/sin_esperar.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreVeces, MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { avisoDelAlta } from '../comun/aviso.ts';
import { crearDetras } from './detras.ts';
import { ejemplo, foto } from './ejemplo.ts';
import { crearMicrosoft } from './microsoft.ts';
import { crearLigas } from './panel.ts';

interface Necesita {
  base: Base;
  auditorias: { anunciarAuditorias(): Promise<unknown> };
  mientras: { contar(trabajo: string, frases: readonly string[]): void };
  panel: ElPanel;
}

export function ligas(casa: Necesita) {
  const { base, panel } = casa;
  const suyas = crearLigas({
    ...base,
    contar: (...que) => casa.mientras.contar(...que),
    otraVuelta: panel.otraVueltaPronto,
    estadoMicrosoft: () => microsoft.estadoMicrosoft(),
  });
  const microsoft = crearMicrosoft({
    ...base,
    abrirConSuPrograma: base.escritorio.abrirConSuPrograma,
    anunciarAuditorias: () => casa.auditorias.anunciarAuditorias(),
    alVer: suyas.revisarLigas,
  });
  const detras = crearDetras({
    ...base,
    armar: suyas.armarDetras,
    conMicrosoft: async () => (await microsoft.estadoMicrosoft()).conectado,
  });
  /** La que alguien guardó en otra compu. El alta lo pregunta con cada tecla. */
  const traerSiFalta = sinEsperar(async () => {
    const estado = await microsoft.estadoMicrosoft();
    if (!estado.aplicacion) await microsoft.traerla(estado);
    return true;
  }, MINUTO);
  const { alta, avance } = panel.fuentes;
  return {
    sinArmar: suyas.sinArmar,
    /** Lo que a los papeles les va a faltar con esa carpeta de equipo. */
    async avisoDelAlta(equipo: string) {
      if (base.foto) return avisoDelAlta(enOneDrive(equipo), foto.estado);
      const { [equipo]: deQuien } = await base.onedrive.deQuienSon([equipo]);
      const sincroniza = enOneDrive(equipo) || Boolean(deQuien);
      // En cuanto llega, el alta se revisa otra vez.
      if (sincroniza) void traerSiFalta();
      return avisoDelAlta(sincroniza, await microsoft.estadoMicrosoft());
    },
    da: {
      respuestas: { ...suyas.respuestas, ...microsoft.respuestas },
      ejemplo,
      claves: { ligas: suyas.claveDeLasLigas(alta, avance) },
      ...(!base.foto && {
        ritmo: {
          cada: [
            [entreVeces(MINUTO), detras],
            // El panel tampoco sigue diciendo que falta hasta que esta compu se anuncie, horas después.
            [30 * MINUTO, traerSiFalta],
          ],
        },
      }),
    } satisfies Da,
  };
}
