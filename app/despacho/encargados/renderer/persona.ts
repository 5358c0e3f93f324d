// Las auditorías que lleva una persona como encargado, en su renglón de «Personas del despacho».
import { interruptores } from '../../../cimientos/piezas/renderer/campos/interruptores.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaDe, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { type Encargado, textoLleva, type VistaDeEncargados } from '../comun/vista.ts';
import { guardarEncargados } from './elegir.ts';

export interface EnSuRenglon {
  /** El renglón de la persona: ahí se pregunta. */
  fila: HTMLElement;
  /** Quedó guardado: la frase que lo dice. */
  alGuardar: (dice: string) => unknown;
}

const frase = (nombre: string, n: number) => {
  if (n === 0) return `Listo: ${nombre} ya no lleva auditorías.`;
  return `Listo: ${nombre} lleva ${n === 1 ? 'una auditoría' : `${n} auditorías`}.`;
};

/**
 * Cuántas lleva y, a quien le toca, «Elegir cuáles». Null si no es de quienes las pueden llevar:
 *
 *   const vista = await varemo.encargados().catch(() => null);
 *   if (vista && 'lleva' in vista) con(fila, renglonLleva(persona, vista, { fila, alGuardar }));
 */
export function renglonLleva(
  { id, nombre }: Encargado,
  vista: VistaDeEncargados,
  { fila, alGuardar }: EnSuRenglon,
): HTMLElement | null {
  const { auditorias, cambia, lleva } = vista;
  if (!Object.hasOwn(lleva, id)) return null;
  const caja = nodo('div', 'lleva-encargado');
  let { encargados } = vista;
  const lasSuyas = () => Object.keys(encargados).filter(huella => encargados[huella] === id);

  const seElige = cambia && auditorias.length > 0;
  const enReposo = () => {
    const elegir = boton('boton-texto', 'Elegir cuáles', () => {
      caja.replaceChildren(forma());
      caja.querySelector('input')?.focus();
    });
    caja.replaceChildren(nodo('p', 'detalle', textoLleva(lasSuyas().length, seElige)));
    con(caja, seElige && elegir);
  };

  function forma(): HTMLElement {
    const suyas = lasSuyas();
    const cuales = interruptores(
      'Las auditorías del despacho',
      auditorias.map(una => ({
        id: una.huella,
        texto: una.nombre,
        fijo: !una.cambia,
        prendido: suyas.includes(una.huella),
        pastillas: [
          ...(una.encargado && una.encargado.id !== id
            ? [{ texto: `La lleva ${una.encargado.nombre}` }]
            : []),
          ...(una.laCambia ? [{ texto: una.laCambia }] : []),
        ],
      })),
    );
    const cancelar = boton('boton-texto', 'Cancelar', () => {
      enReposo();
      caja.querySelector('button')?.focus();
    });
    const guardar = boton('boton-vidrio', 'Guardar', () => {
      // La nube toma la lista como completa: las que aquí nadie conoce por su nombre siguen siendo suyas.
      const sinNombre = suyas.filter(huella => !auditorias.some(una => una.huella === huella));
      const empresas = [...cuales.prendidos(), ...sinNombre];
      const n = empresas.length;
      const deja = suyas.filter(huella => !empresas.includes(huella)).length;
      const pregunta = preguntaEn(
        fila,
        preguntaDe('encargadoPersona', { nombre, n, deja }),
        async () => {
          const dicho = await guardarEncargados({ persona: id, empresas, habia: encargados });
          encargados = dicho.encargados;
          enReposo();
          alGuardar(
            dicho.yaEs
              ? `No se cambió: mientras escogías, alguien más le dio una de ésas a ${dicho.yaEs}. Vuelve a elegirlas.`
              : frase(nombre, lasSuyas().length),
          );
        },
        { reemplaza: botones },
      );
      // Con otras prendidas, ya no es lo que se preguntó.
      cuales.caja.addEventListener('change', () => pregunta?.cerrarPregunta?.(), { once: true });
    });
    const botones = botonesJuntos('hoja-acciones', cancelar, guardar);
    const suya = nodo('div', 'lleva-forma');
    // Mientras escoge, el renglón no se hace otra vez.
    suya.dataset.escribe = '';
    return con(
      suya,
      nodo('p', 'nota chica', `Prendidas, las que lleva ${nombre}.`),
      cuales.caja,
      botones,
    );
  }

  enReposo();
  return caja;
}
