// Lo que esta persona decidió a distancia y no se aplicó: se le avisa aunque no esté viendo su lista.
import type { NoSeAplico } from '../../../cimientos/nucleo/principal/no_se_aplico.ts';
import { paraLaLista } from '../comun/lista.ts';
import { YA_SE_APLICO } from '../comun/palabras.ts';
import type { DecisionList } from '../comun/registros.ts';

export function porAvisar(lista: DecisionList, ahora: number): NoSeAplico[] {
  const { filas } = paraLaLista(lista, ahora);
  const tarde = new Set(lista.decisiones.flatMap(una => (una.no_se_retiro ? una.id : [])));
  return filas.flatMap(({ id, auditoria, detalle, estado, titulo, tono }) => {
    if (tarde.has(id))
      return { id: `${id}-retirar`, que: `retirar ${titulo}`, auditoria, porque: YA_SE_APLICO };
    const noQuedo = tono === 'rojo' && estado !== 'aplicada';
    return noQuedo ? { id, que: titulo, auditoria, porque: detalle } : [];
  });
}
