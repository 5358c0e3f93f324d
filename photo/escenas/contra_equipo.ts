// Los papeles de Varemo contra los que hizo el equipo: su resumen en «Avance», la sección y la hoja de cada clase.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { juntoParaElVisor } from '../../app/equipo/comparacion/comun/panel.ts';
import type { Comparacion } from '../../app/equipo/comparacion/comun/registros.ts';
import { foto as laComparacion } from '../../app/equipo/comparacion/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { crearDice, type Escena, enHoja, enLasDos, lee, pantalla, revisada } from '../escena.ts';

const POR_REVISAR = '#revisar-filas [data-estado="listo"] .boton-acento';
const VER = (n: number) => `#equipo-filas > :nth-child(${n}) .boton-vidrio`;

const SIN_PROGRAMA = 'A esta compu le falta LibreOffice: con él se arman las páginas.';

/** Dos programas de trabajo: sus renglones no están en el mismo lugar, y se emparejan por lo que dicen. */
const procedimiento = (n: number, quien: 'varemo' | 'equipo', celda: string, texto: string) => ({
  ...{ n, quien, tipo: 'procedimiento', hoja: 'Hoja', celda, que: texto, texto },
});
const DE_UN_PROGRAMA: Comparacion = {
  estado: 'diferencias',
  cuentas: { dato: { iguales: 42, distintas: 0 } },
  diferencias: [],
  solo_uno: [
    procedimiento(2, 'equipo', 'C9', 'Revisar la reestructura de la deuda'),
    procedimiento(3, 'varemo', 'B4', 'Leer las actas del año'),
  ],
  procedimientos: {
    ...{ titulo: 'PROCEDIMIENTO', iguales: 42 },
    otras_palabras: [
      {
        varemo: { celda: 'B5', texto: 'Confirmar los saldos con terceros' },
        equipo: { celda: 'C7', texto: 'Mandar la confirmación de saldos' },
      },
    ],
  },
};

export const contraEquipo: Escena = {
  nombre: 'contraEquipo',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const dice = crearDice('contra');
    const { registro, ejercicio } = laComparacion;
    // El mismo papel espera que lo aprueben.
    const suyo = { rubro: '500', nombre: 'Revisión de bancos', corrida: 'foto' };
    delPanel.visor = {
      ...PANEL,
      avance: {
        ...PANEL.avance!,
        papeles: [{ ...suyo, estado: 'listo' }, ...PANEL.avance!.papeles.slice(1)],
      },
      contraEquipo: juntoParaElVisor(registro, ejercicio, []),
    };
    await js('varemo.visor().then(pintarVisor)');
    const hoja = (n: number, nombre: string, frase: string, sufijo: '' | '-chica') =>
      enHoja(corrida, VER(n), 'contra-equipo', () => pantalla(corrida, nombre, frase, sufijo));

    const traer = (selector: string) =>
      js(
        `document.querySelector('${selector}').scrollIntoView({ block: 'center', behavior: 'instant' })`,
      );

    await enLasDos(corrida, async sufijo => {
      await traer('#avance-equipo');
      await pantalla(corrida, 'q3-contra-equipo', '1 espera al del equipo', sufijo);
      const etiqueta = await js(() => {
        const medio = (selector: string) => {
          const { top, bottom } = document.querySelector(selector)!.getBoundingClientRect();
          return (top + bottom) / 2;
        };
        return Math.abs(medio('#avance-equipo .etiqueta') - medio('#avance-equipo .chip'));
      });
      dice(etiqueta <= 1, `en «Avance», la etiqueta y su pastilla van parejas (${etiqueta} px)`);
      await clicEn('#avance-equipo');
      await pantalla(corrida, 'contra-seccion', 'Comparado con el equipo', sufijo);
      await traer('#equipo-filas > :nth-child(3)');
      await pantalla(corrida, 'contra-filas', 'Circularización clientes 2026.xlsx', sufijo);
      await hoja(1, 'contra-hoja', 'datos iguales', sufijo);
      await enHoja(corrida, VER(1), 'contra-equipo', async () => {
        // Recién abierta, la hoja no toma un clic que ya venía en camino.
        await corrida.espera(800);
        await clicEn('#contra-cuentas [data-filtro="marca"]');
        await pantalla(corrida, 'contra-marcas', 'Las 2 marcas distintas', sufijo);
        await clicEn('#contra-difs-todas');
        await traer('#contra-foto-bloque');
        await pantalla(corrida, 'contra-juntos', 'Los dos juntos', sufijo);
        const botones = await js(() =>
          [...document.querySelectorAll<HTMLElement>('#contra-acciones > button')]
            .filter(uno => !uno.hidden)
            .map(uno => `${uno.textContent}${uno.matches('.boton-acento') ? ' (principal)' : ''}`)
            .join(', '),
        );
        dice(
          botones === 'Abrir el de Varemo, Abrir el del equipo, Ver los dos juntos (principal)',
          `abajo, abrir cada uno y verlos juntos, lo principal (${botones})`,
        );
      });
      // Las páginas que no se pudieron armar, y las de dos que se imprimen igual.
      const [conPaginas, igual] = registro.ejercicios![ejercicio]!.papeles!;
      const { foto } = conPaginas!.comparacion!;
      conPaginas!.comparacion!.foto = { nota: SIN_PROGRAMA };
      igual!.comparacion!.foto = { igual: true, nota: 'Los dos se imprimen igual.' };
      const alFinal = (n: number, nombre: string, frase: string) =>
        enHoja(corrida, VER(n), 'contra-equipo', async () => {
          await traer('#contra-foto-bloque');
          await pantalla(corrida, nombre, frase, sufijo);
        });
      await alFinal(1, 'contra-sin-paginas', 'Intentar otra vez');
      await alFinal(2, 'contra-iguales', 'Los dos se imprimen igual.');
      conPaginas!.comparacion!.foto = foto!;
      delete igual!.comparacion!.foto;
      if (!sufijo) {
        const antes = conPaginas!.comparacion!;
        conPaginas!.comparacion = DE_UN_PROGRAMA;
        await enHoja(corrida, VER(1), 'contra-equipo', async () => {
          await traer('#contra-proc-bloque');
          const visto = await lee(js, '#contra-proc-bloque');
          const grupos = await js(() => document.querySelector('#contra-proc')!.childElementCount);
          crearDice('ah')(
            visto?.texto.startsWith('Por procedimiento') &&
              visto.texto.includes('42 dicen lo mismo') &&
              grupos === 3,
            `“Por procedimiento”, con sus tres cosas (${grupos}): ${visto?.texto}`,
          );
          await revisada(corrida, 'ah-por-procedimiento', '“Por procedimiento”');
        });
        conPaginas!.comparacion = antes;
      }
      await hoja(3, 'contra-en-curso', 'no cambia desde hace 9 días', sufijo);
      await hoja(4, 'contra-en-duda', 'Movimiento posterior final.xlsx', sufijo);
      await clicEn('#lista-equipo .plegable-boton');
      await js(() => document.querySelector('#visor')!.scrollTo({ top: 0, behavior: 'instant' }));
      await clicEn('[data-seccion="revisar"] .plegable-boton');
      await enHoja(corrida, POR_REVISAR, 'aprobar', async () => {
        await clicEn('#aprobar-contra .sub-boton');
        await traer('#aprobar-contra');
        await pantalla(corrida, 'contra-al-revisar', 'trae 4 diferencias con éste', sufijo);
      });
      await clicEn('[data-seccion="revisar"] .plegable-boton');
      await js(() => document.querySelector('#visor')!.scrollTo({ top: 0, behavior: 'instant' }));
    });
    delPanel.visor = null;
  },
};
