// Quién lleva una auditoría: un riel con quienes la pueden llevar, que pregunta antes de cambiarla.
import { type Opcion, pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { cambioLaGente } from '../../gente/renderer/cambios.ts';
import type { CambioDeEncargado, EncargadosGuardados } from '../comun/puente.ts';
import type { AuditoriaConEncargado, VistaDeEncargados } from '../comun/vista.ts';

const NADIE = '';

/** Lo guarda y contesta cómo quedó, o dice en la pregunta por qué no se pudo. */
export async function guardarEncargados(cambio: CambioDeEncargado): Promise<EncargadosGuardados> {
  // A broken call becomes null, so it leaves through the same throw as a refusal, with a general
  // text when there is no reason to show.
  const r = await varemo.guardarEncargados(cambio).catch(() => null);
  if (!r || 'error' in r) throw noSePudo(r?.error || 'No se pudo guardar: intenta otra vez.');
  // Not awaited, and it also runs when `yaEs` comes back: nothing was saved then, but the screens
  // are behind what someone else did.
  void cambioLaGente();
  return r;
}

/** `donde` es el renglón en el que se pregunta; al quedar guardado, `alGuardar` recibe la frase que lo dice. */
export function segmentoEncargado(
  { huella, nombre: auditoria, encargado }: AuditoriaConEncargado,
  { personas }: Pick<VistaDeEncargados, 'personas'>,
  donde: HTMLElement,
  alGuardar: (dice: string) => unknown,
): HTMLElement {
  const opciones: Opcion[] = [
    ...personas.map(({ id, nombre }) => ({ valor: id, texto: nombre })),
    { valor: NADIE, texto: 'Nadie' },
  ];
  const riel = nodo('div', 'segmento');
  riel.role = 'radiogroup';
  riel.dataset.recorre = '';
  riel.ariaLabel = `Quién lleva ${auditoria}`;
  const antes = encargado?.id ?? NADIE;
  const marcar = (valor: string) => pintarOpciones(riel, opciones, valor, elegir);

  function elegir(id: string): void {
    // While one change is being saved, another choice is ignored; without this, two saves could
    // cross.
    if (riel.ariaBusy === 'true') return;
    const nombre = personas.find(una => una.id === id)?.nombre;
    preguntaEn(donde, preguntaDe('encargadoAuditoria', { auditoria, nombre }), async () => {
      // Inside the callback, so only after confirming: until then the rail goes on showing who had
      // it.
      marcar(id);
      riel.ariaBusy = 'true';
      let yaEs: string | undefined;
      try {
        // `null` and not undefined when nobody had it: with undefined the cloud wouldn't be
        // reread, and someone else's choice would be overwritten.
        const habia = encargado?.id ?? null;
        ({ yaEs } = await guardarEncargados({ empresa: huella, persona: id || null, habia }));
      } catch (falla) {
        marcar(antes);
        // Thrown again so that it reaches the question; if it were swallowed, the code below would
        // say “Listo”.
        throw falla;
      } finally {
        riel.ariaBusy = 'false';
      }
      // `yaEs` arrives without an error, so it is looked at before announcing the change as made.
      if (yaEs)
        return alGuardar(
          conPunto(`No se cambió: mientras escogías, alguien más puso a ${yaEs} en ${auditoria}`),
        );
      alGuardar(
        nombre
          ? `Listo: ${auditoria} la lleva ${nombre}.`
          : `Listo: ${auditoria} se quedó sin encargado.`,
      );
    });
  }
  marcar(antes);
  return riel;
}
