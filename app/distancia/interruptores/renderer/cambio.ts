// La copia del despacho se prendió o se apagó desde aquí: lo que depende de ella se pone al día en ese momento.
import { abrirDespacho, seVeLaLista } from '../../copias/renderer/abrir.ts';
import { pintarSiEstaPrendida } from '../../copias/renderer/pintar.ts';
import { revisarDelDespacho } from '../../copias/renderer/quien_lo_ve.ts';

const oyentes: ((prendida: boolean) => void)[] = [];

export const alCambiarLaCopia = (f: (prendida: boolean) => void): void => void oyentes.push(f);

export function cambioLaCopia(prendida: boolean): void {
  pintarSiEstaPrendida(prendida);
  for (const f of oyentes) f(prendida);
  void revisarDelDespacho();
  if (seVeLaLista()) void abrirDespacho({ forzar: true });
}
