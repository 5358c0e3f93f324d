// «El reparto de esta auditoría»: a quién se sugiere darle cada papel por hacer. Quien lleva la auditoría lo cambia y lo
// aprueba; los demás lo leen.
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { conmigo, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { mensajeDeForma, sinCambios } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { botonesJuntos, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { formaConBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  noSePudo,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { RenglonDelReparto, TeamBoard } from '../comun/registros.ts';

/**
 * Also the key that abrirEquipoEn uses to find this part, so both the normal part and the failed
 * one carry this same title.
 */
export const EL_REPARTO = 'El reparto de esta auditoría';
const APROBAR = 'Aprobar el reparto';
const COMO =
  'Respeta lo que dice el programa de trabajo y le da más a quien tiene más límite y a las compus que se quedan prendidas en la noche. Los papeles que comparten fuentes van juntos. Si alguien se queda sin límite, lo suyo pasa a quien tenga.';
const NO_SE_PUDO = { ok: false as const, error: 'No se pudo aprobar el reparto.' };
const AL_MENSAJE_MS = 150;

function quedaron(n: number): string {
  const cuantos = n === 1 ? '1 papel quedó repartido' : `${n} papeles quedaron repartidos`;
  return `Listo: ${cuantos}. Cada compu ve lo que le toca, y se anota en el programa de trabajo.`;
}

/**
 * Returns the select and the reason line along with the row, because elReparto keeps reading and
 * rewriting them after they are on screen.
 */
function filaDe(
  { papel, rubro, persona, porque }: RenglonDelReparto,
  opciones: NonNullable<TeamBoard['opciones']>,
  puede: boolean,
) {
  const quien = nodo('select', 'campo');
  quien.ariaLabel = `Quién hace “${papel}”`;
  quien.disabled = !puede;
  const una = (valor: string, texto: string) => {
    const opcion = nodo('option', 'tal-cual', texto);
    opcion.value = valor;
    // A null person matches the empty value, “Nadie todavía”. If the person isn't among the
    // options, none is marked and the browser shows that first one too.
    opcion.selected = valor === (persona ?? '');
    return opcion;
  };
  quien.append(
    una('', 'Nadie todavía'),
    ...opciones.map(({ id, nombre, siglas }) => una(id, siglas ? `${nombre} (${siglas})` : nombre)),
  );
  const dice = nodo('p', 'detalle', porque);
  const fila = con(
    nodo('div', 'fila-lista reparto-papel'),
    con(nodo('span', 'nombre-papel'), talCual(papel), ` · ${rubro}`),
    dice,
    quien,
  );
  return { fila, quien, dice };
}

/** `verElOtro`: vuelve a leerlo y lo enseña con ese aviso. */
export function elReparto(
  tablero: TeamBoard,
  aviso: string,
  verElOtro: (aviso: string) => Promise<void>,
): Parte {
  const {
    reparto = [],
    opciones = [],
    puedeAprobar: puede = false,
    quienAprueba: aprueba = '',
  } = tablero;
  const quienAprueba = conmigo(aprueba);
  // `de`: a quién se le da mientras la persona no lo cambie. `escogida`: dijo a quién, aunque fuera el sugerido.
  const filas = reparto.map(uno => {
    const suya = filaDe(uno, opciones, puede);
    // The starting value is read from the select, not from `persona`, so a person who is no longer
    // an option doesn't make the row look changed by hand.
    return { uno, porque: uno.porque, de: suya.quien.value, escogida: false, ...suya };
  });
  const lista = con(nodo('div', 'reparto-lista'), ...filas.map(({ fila }) => fila));
  const { renglon, decir } = mensajeDeForma();
  const aprobar = boton('boton-acento', APROBAR);
  const botones = botonesJuntos('hoja-acciones', aprobar);
  const abajo = con(nodo('div'), botones);
  const cuantos = nodo('div');
  // Marks which approved split this form starts from. It travels with the approval and with the
  // draft, and is replaced after each successful approval.
  let { visto } = tablero;
  let porRepartir = tablero.porRepartir ?? 0;

  /** A quién le tocan cuántos, como está ahora. Lo que se cambió no vale hasta que se apruebe. */
  function contar(): void {
    // The reason shown holds only for the starting person. Picking someone else hides it, and
    // going back to the first brings it back.
    for (const { porque, de, quien, dice } of filas)
      ponerTexto(dice, quien.value === de ? porque : 'lo cambiaste: falta aprobarlo');
    // With five papers, three for one person and two for nobody, the pills read that person's name
    // with 3 and “Nadie todavía · 2”. People with none are dropped.
    const suyos = opciones.map(({ id, nombre }) => ({
      nombre,
      n: filas.filter(({ quien }) => quien.value === id).length,
    }));
    const tocan = suyos
      .filter(({ n }) => n > 0)
      .map(({ nombre, n }) => ({ texto: `${nombre} · ${n}` }));
    const nadie = filas.filter(({ quien }) => quien.value === '').length;
    cuantos.replaceChildren(
      pastillas([...tocan, nadie > 0 && { texto: `Nadie todavía · ${nadie}`, tono: 'espera' }]),
    );
  }
  // A select fires input before change, so the row is already marked as chosen when the change
  // listener recounts. Going back to the suggested person leaves the mark on.
  lista.addEventListener('input', ({ target }) => {
    for (const fila of filas) if (fila.quien === target) fila.escogida = true;
  });
  lista.addEventListener('change', () => {
    contar();
    resumir();
  });

  const llave = ({ rubro, papel }: RenglonDelReparto) => llavePapel(rubro, papel);
  // Lo que ya escogió sigue ahí aunque cierre la hoja; si alguien aprobó otro, se empieza de ése.
  const borrador = formaConBorrador(lista, llaveDe('reparto', tablero.trabajo), {
    leer: () => ({
      visto,
      escogidos: Object.fromEntries(
        filas.filter(({ escogida }) => escogida).map(({ uno, quien }) => [llave(uno), quien.value]),
      ),
    }),
    poner(escrito) {
      // A draft written over another approved split is ignored whole, since its choices answered
      // different suggestions. So is one opened by somebody who can't approve.
      if (escrito.visto !== visto || !puede) return;
      for (const fila of filas) {
        const suyo = escrito.escogidos[llave(fila.uno)];
        // An empty string is a real choice, “nobody”, and is kept. A paper absent from the draft
        // gives undefined, and a person no longer offered matches no option; both leave the row as
        // it came.
        if (suyo !== '' && !opciones.some(({ id }) => id === suyo)) continue;
        fila.quien.value = suyo!;
        fila.escogida = true;
      }
    },
  });
  contar();

  const parte = parteHoja(
    EL_REPARTO,
    'lista',
    nodo(
      'p',
      'nota',
      puede
        ? 'Varemo sugiere a quién darle cada papel por hacer: cámbialo si quieres y apruébalo.'
        : porRepartir > 0
          ? 'A quién sugiere Varemo darle cada papel por hacer: falta que se apruebe.'
          : 'A quién le toca cada papel por hacer.',
    ),
    comoFunciona([COMO]),
    aviso && nodo('p', 'aviso-hoja', aviso),
    !puede && filas.length > 0 && nodo('p', 'aviso-hoja', quienAprueba),
    filas.length > 0 ? cuantos : nodo('p', '', 'No hay papeles por repartir.'),
    lista,
    puede && nodo('p', 'nota', quienAprueba),
    filas.length > 0 && abajo,
    renglon,
  );
  // The order decides which state wins: with 3 papers unassigned and 2 changed, it says “3 por
  // repartir” and the changes stay unmentioned. It needs `parte`, so its first call comes after
  // that is built.
  function resumir(): void {
    const n = filas.length;
    const listos = n === 1 ? 'Repartido' : `${n} repartidos`;
    const cambios = filas.filter(({ de, quien }) => quien.value !== de).length;
    if (n === 0) resumenDeParte(parte, [{ texto: 'Nada por repartir' }]);
    else if (porRepartir > 0)
      resumenDeParte(parte, [{ texto: `${porRepartir} por repartir`, tono: 'azul' }]);
    else if (cambios > 0)
      resumenDeParte(parte, [{ texto: `${cambios} por aprobar`, tono: 'azul' }]);
    else resumenDeParte(parte, [{ texto: listos, tono: 'ok' }]);
  }
  resumir();

  conPregunta(aprobar, 'aprobar-reparto', () => ({
    cont: abajo,
    reemplaza: botones,
    q: preguntaDe('reparto'),
    async alSi() {
      // Sends every row, changed or not, as it stands before the call. “Nobody” goes as null, not
      // as an empty string.
      const papeles = filas.map(({ uno: { rubro, papel, relacion }, quien }) => ({
        rubro,
        papel,
        relacion,
        persona: quien.value || null,
        siglas: opciones.find(({ id }) => id === quien.value)?.siglas || null,
      }));
      // The selects are read again after the answer to set the new starting point, so they must
      // still match what was sent. The catch turns a rejection into a plain answer, and so the
      // release below runs in either case.
      const soltar = sinCambios(lista);
      const dicho = await varemo
        .aprobarReparto({ trabajo: tablero.trabajo, papeles, quien: miNombre(), visto })
        .catch(() => NO_SE_PUDO);
      soltar();
      // When someone else's split got in first, the sheet is read again only if this list is still
      // on screen. Otherwise it falls through to the error, without reopening a sheet the person
      // has closed.
      if ('otro' in dicho && lista.checkVisibility()) return verElOtro(dicho.error);
      // Se dice también a quien ya cerró la hoja.
      if (!dicho.ok) throw noSePudo(dicho.error);
      decir(quedaron(dicho.asignados));
      visto = dicho.visto;
      // What was just approved becomes the new starting point. Without this, contar and resumir
      // would keep calling those rows changed and awaiting approval.
      for (const fila of filas) {
        fila.porque = fila.quien.value ? 'del reparto aprobado' : 'por repartir';
        fila.de = fila.quien.value;
        fila.escogida = false;
      }
      borrador.quitar();
      // Counted from what was sent: five papers with one null leave 1, and the summary says “1 por
      // repartir” even after a successful approval.
      porRepartir = papeles.filter(({ persona }) => persona === null).length;
      contar();
      resumir();
      setTimeout(() => renglon.scrollIntoView({ block: 'center' }), AL_MENSAJE_MS);
    },
  }));
  if (!puede) apagar(aprobar, { titulo: APROBAR, estado: quienAprueba });
  return parte;
}

/**
 * Takes the place of the split when the board brings `repartoError`. Sharing its title lets
 * whoever was sent to the split land on the reason instead.
 */
export function sinReparto(error: string): Parte {
  const parte = parteHoja(EL_REPARTO, 'lista', nodo('p', '', `No se pudo sugerir: ${error}.`));
  resumenDeParte(parte, [{ texto: 'No se pudo sugerir', tono: 'espera' }]);
  return parte;
}
