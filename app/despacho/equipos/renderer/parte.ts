// «Quién ve qué auditoría», en la hoja de quien administra la cuenta: los equipos.
import { mensajeDeForma, seguirEn } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import {
  botonesJuntos,
  iconoEn,
  ponerOculto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { noSePudo, preguntaQuita } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Cuenta } from '../../cuenta/comun/vista.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import { alCambiarLaGente, cambioLaGente } from '../../gente/renderer/cambios.ts';
import type { Equipo, VistaDeEquipos } from '../comun/vista.ts';
import { formaDelEquipo } from './forma.ts';

/** Quien administra la cuenta sin ser el titular ni socio sólo ve las suyas. */
const queEs = (veTodas: boolean) =>
  `${veTodas ? 'Los socios ven todas, como tú' : 'El titular y los socios ven todas'}; cada encargado, las que lleva. Para lo demás, arma un equipo.`;
/**
 * Only the first paragraph depends on veTodas: it says “tú” when the reader sees every audit and
 * “el titular” otherwise.
 */
const como = (veTodas: boolean) => [
  `Lo de todos los días sale solo, sin escoger a mano: ${veTodas ? 'tú' : 'el titular'} y los socios ven todas las auditorías del despacho; el encargado, las que lleva (en su compu o como encargado, en “Quién lleva cada auditoría”) y las que repartió; el revisor de calidad, la que revisa. Un auxiliar trabaja en su compu: sólo ve otra si su encargado le asigna un papel de ella.`,
  'Un equipo es para lo que el alta no dice: un socio que supervisa sin firmar, o un encargado que suple a otro. Quien esté en un equipo ve sus auditorías, además de las suyas. En el renglón de cada quien, en “Personas del despacho”, dice cuántas ve y por qué.',
  'A la compu y al celular de cada quien sólo les llega lo suyo, y queda anotado quién abrió cada auditoría y cuándo.',
];
/**
 * It has the shape of an answer with an error, so in pintar a rejected call and a refused one go
 * down the same branch.
 */
const NO_SE_LEYO = { error: 'No se pudieron leer los equipos.' };
const SIN_AUDITORIAS =
  'Todavía no hay auditorías en tu despacho: en cuanto una compu dé de alta la primera, la puedes sumar a un equipo.';

const resumenDe = (cuantos: number) => {
  if (cuantos === 0) return 'Sin equipos';
  return cuantos === 1 ? '1 equipo' : `${cuantos} equipos`;
};

/** Alguien más ya lo quitó, o sólo se perdió la respuesta. */
async function yaNoEsta(id: string): Promise<boolean> {
  const leidos = await varemo.equipos().catch(() => null);
  // Only a list that was really read and lacks the id gives true. A failed read or an answer with
  // an error gives false, so the caller still reports that the removal failed.
  return leidos !== null && 'equipos' in leidos && !leidos.equipos.some(uno => uno.id === id);
}

/**
 * The key must differ for each list: filaDe builds it from the team id and the list, so team “7”
 * uses “equipo-7-personas” and “equipo-7-auditorias”.
 */
function nombres(titulo: string, lista: readonly string[], clave: string): HTMLElement {
  const suyos = con(
    nodo('ul', 'equipo-nombres'),
    ...lista.map(nombre => nodo('li', 'tal-cual', nombre)),
  );
  const caja = con(nodo('div'), nodo('h4', '', titulo), suyos);
  verMas(suyos, clave);
  return caja;
}

export function bloqueQuienVe({ veTodas = true }: Pick<Cuenta, 'veTodas'>): Parte {
  const avisos = nodo('p', 'nota');
  const lista = nodo('div', 'filas');
  const nuevo = nodo('div', 'equipo-nuevo');
  const { renglon, decir } = mensajeDeForma();
  // Without a value until pintar reads the teams successfully. The forms take vista.opciones at
  // the moment of the click, so they offer what the latest good reading brought.
  let vista: VistaDeEquipos;

  const cerrarNuevo = () => {
    nuevo.replaceChildren();
    // What is hidden and shown here is the row around the button, while pintar hides the button
    // itself. The two are kept apart so that closing the form doesn't bring back a button that
    // pintar has hidden.
    ponerOculto(armar.parentElement!, false);
  };
  const armar = boton('boton-vidrio', 'Armar un equipo', () => {
    decir('');
    ponerOculto(armar.parentElement!, true);
    const forma = formaDelEquipo(null, vista.opciones, {
      decir,
      alCancelar() {
        decir('');
        cerrarNuevo();
        // Focus comes after cerrarNuevo because a button inside a hidden row can't receive it.
        armar.focus();
      },
      alGuardar(dice) {
        cerrarNuevo();
        decir(dice);
      },
    });
    nuevo.replaceChildren(con(nodo('div', 'fila-lista'), forma));
    forma.querySelector('input')!.focus();
  });

  // One element serves both states of a team: enReposo fills it with the names and buttons, and
  // “Cambiarlo” swaps those for the form. The callbacks keep the team this row was made with.
  function filaDe(equipo: Equipo): HTMLElement {
    const { id, nombre, personas, auditorias, resumen } = equipo;
    const fila = nodo('div', 'fila-lista');
    fila.dataset.clave = id;
    const enReposo = () => {
      const cambiar = boton('boton-texto', 'Cambiarlo', () => {
        decir('');
        const alCancelar = () => {
          decir('');
          enReposo();
          // The button is looked up again because enReposo has just made new ones; the one that
          // was pressed is no longer in the row.
          fila.querySelector<HTMLElement>('.hoja-acciones > button')?.focus();
          void pintar();
        };
        const forma = formaDelEquipo(equipo, vista.opciones, {
          decir,
          alCancelar,
          alGuardar(dice) {
            enReposo();
            decir(dice);
            seguirEn(parte, id);
          },
        });
        fila.replaceChildren(forma);
        forma.querySelector('input')!.focus();
      });
      const quitar = boton('boton-texto peligro', 'Quitarlo', () => {
        decir('');
        preguntaQuita(
          fila,
          'equipo',
          async () => {
            const r = await varemo.guardarEquipo({ id, quitar: true }).catch(() => null);
            // The second read happens only after a failure. If the team turns out to be gone, the
            // removal goes on as done; otherwise the error is thrown to the question, with the
            // cloud's own words when there are any.
            if ((!r || 'error' in r) && !(await yaNoEsta(id)))
              throw noSePudo(r?.error || 'No se pudo quitar el equipo.');
            await cambioLaGente();
            decir(`Listo: “${nombre}” ya no está.`);
          },
          { reemplaza: quitar },
        );
      });
      fila.replaceChildren(
        renglonTitulo(
          iconoEn(nodo('strong', 'nombre-papel tal-cual', nombre), 'equipo'),
          pastillas(resumen.map(texto => ({ texto }))),
        ),
        con(
          nodo('div', 'equipo-quienes'),
          nombres('Lo ven', personas, `equipo-${id}-personas`),
          nombres('Sus auditorías', auditorias, `equipo-${id}-auditorias`),
        ),
        botonesJuntos('hoja-acciones', cambiar, quitar),
      );
    };
    enReposo();
    return fila;
  }

  // Kept as a list so that pintar can put these same nodes back after an error note has taken
  // their place.
  const adentro = [
    nodo('p', 'nota', queEs(veTodas)),
    comoFunciona(como(veTodas)),
    avisos,
    lista,
    nuevo,
    botonesJuntos('hoja-acciones', armar),
    renglon,
  ];
  const parte = parteHoja('Quién ve qué auditoría', 'gafete', ...adentro);
  // Hidden until the first answer, good or bad, so no empty section shows while the teams are
  // being read.
  parte.hidden = true;

  // Number of the latest reading. If reading 1 ends once reading 2 has begun, esta is 1 and ultima
  // is 2, and reading 1 is dropped.
  let ultima = 0;
  async function pintar(): Promise<void> {
    const esta = ++ultima;
    const leida = await varemo.equipos().catch(() => NO_SE_LEYO);
    // Una lectura vieja que acaba después no regresa lo de antes.
    if (!leida || esta !== ultima) return;
    parte.hidden = false;
    if ('error' in leida) {
      // The body becomes just the error note, and pintar is handed over for another try. vista is
      // not touched.
      leerAlHaberRed(parte, pintar);
      resumenDeParte(parte, []);
      return ponerParte(parte, nodo('p', 'nota', leida.error));
    }
    // On an ordinary refresh the list is still inside and nothing is put back, so a form open in
    // nuevo is left alone.
    if (!parte.contains(lista)) ponerParte(parte, ...adentro);
    vista = leida;
    const { equipos, nota, opciones } = leida;
    const sinAuditorias = opciones.auditorias.length === 0;
    resumenDeParte(parte, [{ texto: resumenDe(equipos.length) }]);
    ponerOculto(armar, nota !== null || sinAuditorias);
    // The cloud's note goes before the one about having no audits. Either of them also hides the
    // button, since a new team couldn't be put together.
    avisos.textContent = nota ?? (sinAuditorias ? SIN_AUDITORIAS : '');
    ponerFilas(lista, equipos, { clave: ({ id }) => id, fila: filaDe });
  }
  alCambiarLaGente(parte, pintar);
  void pintar();
  return parte;
}
