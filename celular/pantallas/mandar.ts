// Mandar lo que se decidió, y que se vea en su renglón sin esperar a que la nube lo cuente.
import type { RemoteDecisionType } from '../../app/distancia/decisiones/comun/registros.ts';
import type { Copia } from '../copia/leer.ts';
import type { Contenido, MiDecision } from '../copia/registros.ts';
import { ahoraEnTexto } from '../marco/reloj.ts';
import { alAzar } from '../nube/cifrado.ts';
import { type Respuesta, yaSalio } from './decidir.ts';
import { elOrigen, memoria } from './memoria.ts';

export async function mandar(copia: Copia, contenido: Contenido): Promise<Respuesta> {
  const { vista, quien, ejercicio, empresa } = copia;
  const [origen, id] = [elOrigen(), alAzar()];
  const anotar = (va: Pick<MiDecision, 'estado' | 'en_linea'> | null) => {
    // Se cerró mientras salía.
    if (memoria.origen !== origen) return;
    const nueva = va && {
      id,
      tipo: contenido.tipo as RemoteDecisionType,
      quien,
      objeto: contenido.objeto,
      contenido,
      titulo: contenido.titulo,
      auditoria: empresa,
      ejercicio,
      empresa: vista.empresa,
      compu: vista.compu,
      decidida: ahoraEnTexto(),
      ...va,
    };
    const demas = memoria.recien.filter(una => una.id !== id);
    memoria.recien = nueva ? [nueva, ...demas] : demas;
  };
  // Desde ahora: quien regresa antes de que la nube conteste no la decide dos veces.
  anotar({ estado: 'por_mandar' });
  const dicho = await origen.decidir(vista, contenido, id).catch(error => {
    anotar(null);
    throw error;
  });
  if ('error' in dicho) {
    anotar(null);
    return dicho;
  }
  const enLinea = dicho.en_linea ?? vista.en_linea;
  // La que se retiró mientras salía ya no está, ni regresa.
  if (memoria.recien.some(una => una.id === id))
    anotar({ estado: dicho.sin_red ? 'por_mandar' : 'por_aplicar', en_linea: enLinea });
  return { listo: yaSalio(quien, enLinea, dicho.sin_red) };
}
