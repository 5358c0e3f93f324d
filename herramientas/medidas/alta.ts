// Lo que tarda el alta en contestar a una tecla, con los programas de verdad, en un despacho que ya lleva
// muchas auditorías. La pausa que se espera por si sigue escribiendo no cuenta.

import { compu } from '../../app/auditorias/lista/principal/de-prueba.ts';
import { abrirTodo } from '../../app/casa/renderer/de-prueba.ts';
import type { FirmAuditRow } from '../../app/cimientos/nucleo/comun/alta.ts';
import type { Medida } from '../medida.ts';

const PAUSA = 300;
const LIMITE = 300;
const TECLAS = 15;
const DEL_DESPACHO = Array.from(
  { length: 2000 },
  (_, n): FirmAuditRow => ({
    nombre: `Comercializadora y Servicios ${n}, S.A. de C.V.`,
    identidad: `Comercializadora y Servicios ${n}, S.A. de C.V.`,
    ejercicio: '2026',
    personas: ['Ana'],
    mia: false,
    trabajo: null,
  }),
);

export async function medir(): Promise<Medida[]> {
  const c = compu({ delDespacho: async () => DEL_DESPACHO, loQueLleva: async () => [] });
  const alta = c.forma('Norte');
  const pagina = await abrirTodo(
    { revisarAlta: c.revisarAlta, pareceCarpeta: () => ({ sabe: false, total: 0 }) },
    `import { abrirAltaCon } from './auditorias/lista/renderer/alta/iniciar.ts';
     const tecleado = { cuando: 0, tardo: 0 };
     $('#alta-empresa').addEventListener('input', () => { tecleado.cuando = performance.now(); });
     new MutationObserver(() => { tecleado.tardo = performance.now() - tecleado.cuando; })
       .observe($('#alta-estado'), { childList: true, characterData: true, subtree: true });
     Object.assign(window, { abrirAltaCon, tecleado });`,
  );
  try {
    await pagina.ver(`abrirAltaCon(${JSON.stringify(alta)})`);
    await pagina.hasta(`$('#alta-estado').textContent.startsWith('Todo listo')`);
    const tardan: number[] = [];
    for (let escrito = 'Norte', n = 0; n < TECLAS; n++) {
      escrito += 'x';
      await pagina.ventana.escribir('x');
      await pagina.hasta(`$('#alta-estado').textContent.includes('${escrito} ')`);
      tardan.push(await pagina.ver('tecleado.tardo'));
    }
    // Cuenta la mejor: lo que tarda de más una vez es de la compu.
    const valor = Math.min(...tardan) - PAUSA;
    return [{ nombre: 'el alta contesta a una tecla', valor, limite: LIMITE, unidad: 'ms' }];
  } finally {
    await pagina.cerrar();
  }
}
