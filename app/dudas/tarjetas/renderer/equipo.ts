// En una auditoría que llevan varias compus: quién más puede contestar una pregunta del asistente de ésta, y pasársela.
import { alDecirQueSi, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  preguntaConCampo,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { quienPuede } from '../../../equipo/entre_compus/comun/contestar.ts';

type Puede = NonNullable<ReturnType<typeof quienPuede>>;
type Alguien = Puede['pasar'][number];

const A_QUIEN = 'A quién se la pasas';
const REGRESA =
  'Le llega a su compu como algo que espera su respuesta, y lo que conteste regresa aquí, a tu asistente.';

async function pasarla(trabajo: Trabajo, id: string, a: Alguien | null): Promise<void> {
  const { pasada } = await alDecirQueSi(
    varemo.pasarPregunta({
      trabajo,
      id,
      a: a?.compu ?? null,
      quien: miNombre(),
      ...(a && { nombre: a.nombre }),
    }),
  );
  verYa(trabajo, 'equipo', equipo => {
    if (!equipo.espera) return equipo;
    const { [id]: _, ...demas } = equipo.espera.pasadas ?? {};
    const pasadas = pasada ? { ...demas, [id]: pasada } : demas;
    return { ...equipo, espera: { ...equipo.espera, pasadas } };
  });
}

/** Su caja, al pie de la tarjeta. `alAbrir`: se abrió o se cerró la pregunta de a quién pasársela. */
export function cajaDelEquipo(trabajo: Trabajo, id: string, alAbrir: () => void) {
  const caja = nodo('div', 'pregunta-equipo');
  caja.hidden = true;
  let dice = '';
  let tuya = true;
  const pregunta = () => caja.querySelector<PanelDePregunta>(':scope > .pregunta-quita');

  function elegir(pasar: readonly Alguien[], botones: HTMLElement) {
    let [elegida] = pasar;
    const riel = nodo('div', 'segmento');
    riel.role = 'radiogroup';
    riel.ariaLabel = A_QUIEN;
    const opciones = pasar.map(({ compu, nombre }) => ({ valor: compu, texto: nombre }));
    const marcar = () =>
      pintarOpciones(riel, opciones, elegida!.compu, valor => {
        elegida = pasar.find(({ compu }) => compu === valor);
        marcar();
      });
    marcar();
    const varios = pasar.length > 1;
    const panel = preguntaConCampo(
      caja,
      {
        pregunta: varios ? `¿${A_QUIEN}?` : `¿Pasársela a ${elegida!.nombre}?`,
        texto: tuya ? `${REGRESA} Tú también la puedes contestar.` : REGRESA,
        boton: 'Pasársela',
      },
      { elemento: varios ? riel : null },
      () => pasarla(trabajo, id, elegida!),
      { reemplaza: botones, alCerrar: alAbrir },
    );
    panel?.querySelector<HTMLElement>('.boton-texto')?.focus({ preventScroll: true });
    if (panel) traer(panel);
    alAbrir();
  }

  function yaNo(a: string, botones: HTMLElement) {
    const q = {
      pregunta: `¿Ya no pasársela a ${a}?`,
      boton: 'Ya no pasársela',
      texto: `Ya no le espera a ${a} en su compu. La pregunta sigue aquí: la ${tuya ? 'puedes contestar tú, o' : 'contesta'} quien dirige la auditoría.`,
    };
    const alSi = () => pasarla(trabajo, id, null);
    preguntaEn(caja, q, alSi, { reemplaza: botones, alCerrar: alAbrir });
    alAbrir();
  }

  function armar({ a, pasar, quitar, texto }: Puede) {
    const botones = nodo('div', 'pregunta-equipo-botones');
    const otra = quitar ? 'Pasársela a otra persona…' : 'Pasársela a…';
    con(
      botones,
      pasar.length > 0 && boton('boton-texto', otra, () => elegir(pasar, botones)),
      quitar && boton('boton-texto', 'Ya no pasársela', () => yaNo(a ?? '', botones)),
    );
    caja.replaceChildren(nodo('p', 'nota chica', texto), botones);
  }

  return {
    caja,
    /** Se está escogiendo a quién: los botones de la tarjeta esperan. */
    pregunta: () => pregunta() !== null,
    /** `seEspera`: la pregunta sigue abierta, y es de las que puede contestar alguien más. `leToca`: también quien está aquí. */
    pintar(seEspera: boolean, leToca: boolean) {
      tuya = leToca;
      const espera = visor?.trabajo === trabajo ? visor.equipo?.espera : null;
      const sePasa = seEspera && espera && !espera.ya_no_viaja;
      const puede = sePasa ? quienPuede(espera.pasadas?.[id], espera.gente, tuya) : null;
      if (!puede) pregunta()?.cerrarPregunta?.();
      ponerOculto(caja, !puede);
      const ahora = JSON.stringify(puede);
      if (!puede || ahora === dice || pregunta()) return;
      dice = ahora;
      armar(puede);
    },
  };
}
