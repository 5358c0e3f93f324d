// Lo que se le pide al asistente de cada revisión que espera. Lo de un papel de otra compu se atiende allá.
import { botonPedir, type ComoBotonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { comoTexto } from '../../piezas/renderer/fila.ts';
import type { FilaDelAbogado } from '../comun/abogado.ts';
import type { FilaDelLector } from '../comun/lector.ts';
import type { FilaDeSupuesto } from '../comun/supuestos.ts';
import { lleva } from '../comun/textos.ts';

const boton = (texto: string, clave: string, como: ComoBotonPedir) =>
  botonPedir(texto, clave, { ...como, clase: 'boton-acento' });

export function queLoLea({ tipo, deOtra, rubro, papel }: FilaDelLector): Quiza<HTMLElement> {
  if (tipo !== 'espera' || deOtra) return null;
  const visible = `Que lo lea alguien de fuera: “${papel}”.`;
  return boton('Que lo lea', `leer-${rubro}|${papel}`, {
    visible,
    pedido: `Que el lector de fuera lea ahora el papel “${papel}” del rubro ${rubro} (lector.py; SISTEMA, C.9): lánzalo con ese encargo, sin model.`,
    pregunta: () =>
      preguntaDe('leerDeFuera', {
        nombre: papel,
        visible,
        lleva: lleva(visor?.excelencia?.lector?.veces, visor?.tablero),
      }),
  });
}

export function buscarEnContra({ tipo, deOtra, rubro, papel }: FilaDelAbogado): Quiza<HTMLElement> {
  if (tipo !== 'falta' || deOtra) return null;
  const visible = `Busca en contra de la conclusión de “${papel}”.`;
  return boton('Buscar en contra', `contra-${rubro}|${papel}`, {
    visible,
    pedido: `Que el abogado del diablo busque ahora evidencia en contra de la conclusión de “${papel}” del rubro ${rubro} (abogado.py; SISTEMA, C.9): lánzalo con ese encargo, sin model.`,
    pregunta: () =>
      preguntaDe('buscarEnContra', {
        nombre: papel,
        visible,
        lleva: lleva(visor?.excelencia?.abogado?.veces, visor?.tablero),
      }),
  });
}

export function buscarConQue(uno: FilaDeSupuesto): Quiza<HTMLElement> {
  const { id, abierto, deOtra, papel, renglones } = uno;
  if (!abierto || deOtra) return null;
  return boton('Buscar con qué confirmarlo', `supuesto-${id}`, {
    visible: `Busca con qué confirmar el supuesto de “${papel}”.`,
    pedido: `Busca con qué confirmar el supuesto ${id} de “${papel}”: ${comoTexto(renglones)} Si lo encuentras en las copias de las carpetas o en la carpeta de trabajo, anótalo con supuestos.py confirmar; si no, dime qué habría que pedir y a quién.`,
    pregunta: 'confirmarSupuesto',
  });
}
