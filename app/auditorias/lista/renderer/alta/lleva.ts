// La carpeta de equipo ya trae una auditoría de otra compu: se ofrece trabajar la misma, con las mismas
// carpetas.

import type { AltaCheck, EquipoLleva } from '../../../../cimientos/nucleo/comun/alta.ts';
import { comparar } from '../../../../cimientos/nucleo/comun/nombres.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, talCual } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { esLaEscrita } from '../../comun/formulario.ts';
import { pintarAnterior, pintarCampos } from './campos.ts';
import { alta, mudando, yaContestada } from './estado.ts';

const yaUnida = (una: EquipoLleva): boolean =>
  esLaEscrita(una, alta) &&
  (['cliente', 'legajo'] as const).every(
    rol => !una.carpetas[rol] || una.carpetas[rol] === alta[rol],
  );

function unirme({ empresa, identidad, ejercicio, carpetas }: EquipoLleva): void {
  // La carpeta de trabajo que se iba a seguir es de otra empresa, salvo que sea la misma.
  if (!comparar(alta.fija?.empresa, empresa)) alta.fija = null;
  Object.assign(alta, {
    empresa,
    identidad: identidad && identidad !== empresa ? identidad : null,
    ...(ejercicio && { ejercicio }),
    ...(carpetas.cliente && { cliente: carpetas.cliente }),
    ...(carpetas.legajo && { legajo: carpetas.legajo }),
  });
  pintarCampos();
}

let pintada = '';

export function pintarEquipoLleva(revision: AltaCheck | null): void {
  const todas = (!mudando && !alta.union && revision?.equipo_lleva) || [];
  const una =
    todas.find(otra => esLaEscrita(otra, alta)) ??
    // Quien ya dijo que sigue con otro año, o que es otra empresa, no se une a ésa.
    todas.find(otra => !yaContestada({ ...otra, nombre: otra.empresa }));
  const unida = !!una && yaUnida(una);
  ponerOculto($('#alta-lleva')!, !una);
  // Lo que su equipo ya dijo no se vuelve a decidir, ni con lo que se había contestado antes de saberlo.
  if (unida) alta.anterior = null;
  pintarAnterior(unida || revision?.anterior_aqui === true);
  const firma = JSON.stringify([una, unida]);
  if (firma === pintada) return;
  pintada = firma;
  if (!una) return;
  const { empresa, ejercicio, personas, preparada, visitas, hechos, carpetas } = una;
  const quien = enumerar(personas) || 'otra compu de tu despacho';
  ponerTexto(
    $('#alta-lleva-titulo')!,
    unida ? 'Te unes a la auditoría de tu equipo' : 'Tu equipo ya lleva esta auditoría',
  );
  const cuerpo = $('#alta-lleva .alta-pregunta-cuerpo')!;
  cuerpo.replaceChildren();
  con(
    cuerpo,
    con(
      nodo('p', 'nota'),
      talCual(`${empresa} ${ejercicio}`),
      unida
        ? `, la de ${quien}. Al continuar, Varemo trae lo que ya decidieron: no lo vuelves a decidir.`
        : `: ${personas.length > 1 ? 'la llevan' : 'la lleva'} ${quien}. Únete para trabajar con las mismas carpetas, sin volver a decidir las visitas ni el periodo.`,
    ),
    pastillas([
      preparada ? { texto: 'Ya preparada', tono: 'ok' } : { texto: 'Por preparar' },
      visitas && { texto: 'Visitas decididas', tono: 'ok' },
      hechos > 0 && {
        texto: `${hechos} ${hechos === 1 ? 'papel hecho' : 'papeles hechos'}`,
        tono: 'ok',
      },
      !unida &&
        !carpetas.cliente && {
          texto: 'La carpeta del cliente no está en tu OneDrive',
          tono: 'warn',
        },
    ]),
    comoFunciona([
      'Al unirte llega lo que tu equipo ya decidió y preparó: las visitas y su periodo, el calendario, el alcance, la ficha de la empresa y la guía de fuentes.',
      'Cada papel se aparta en la nube antes de hacerse: ninguna compu repite el de otra, y los terminados se ven en las dos, con su copia en el legajo del equipo.',
    ]),
    !unida &&
      botonesJuntos(
        'bloque-botones',
        boton('boton-acento', 'Unirme', () => unirme(una)),
      ),
  );
}
