// Lo difícil o discutible que se consultó.
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { Consulta } from '../comun/registros.ts';
import { abrirCaja, escribir } from './caja.ts';
import { mandar } from './marco.ts';
import { bloque, boton, botones, detalle, etiquetado, fila, lista, plegado } from './piezas.ts';

const CABEN = 5;

const filaDeConsulta = ({ id, ...una }: Consulta) =>
  fila(
    id,
    una.tema,
    [],
    detalle(`Consultó ${una.quien} a ${una.a_quien}, el ${diaEnLetra(una.fecha)}.`),
    etiquetado('Se concluyó', una.conclusion),
    etiquetado('Cómo se puso en práctica', una.implementacion),
  );

function laLista(consultas: readonly Consulta[]): HTMLElement {
  if (consultas.length === 0) return nodo('p', 'nota', 'Ninguna anotada.');
  const filas = lista(consultas.toReversed().map(filaDeConsulta));
  return consultas.length > CABEN
    ? plegado('consultas:lista', `Las consultas · ${consultas.length}`, [filas])
    : filas;
}

function anotarConsulta(suyo: HTMLElement): void {
  const tema = escribir('Qué se consultó', { minimo: 10, falta: 'Escribe qué se consultó.' });
  const aQuien = escribir('A quién (un socio, un colega de fuera, el colegio…)', {
    alto: 1,
    minimo: 3,
    falta: 'Escribe a quién se consultó.',
  });
  const conclusion = escribir('Qué se concluyó', {
    minimo: 10,
    falta: 'Escribe qué se concluyó.',
  });
  const implementacion = escribir('Cómo se puso en práctica', {
    minimo: 10,
    falta: 'Escribe cómo se puso en práctica.',
  });
  abrirCaja(suyo, {
    pregunta: 'Una consulta',
    texto: 'Sin datos del cliente: ni su nombre, ni su RFC, ni cifras.',
    boton: 'Anotarla',
    campos: [tema, aQuien, conclusion, implementacion],
    alGuardar: () =>
      mandar(
        {
          tipo: 'consulta',
          tema: tema.valor(),
          a_quien: aQuien.valor(),
          conclusion: conclusion.valor(),
          implementacion: implementacion.valor(),
        },
        'consultas:lista',
      ),
  });
}

export function bloqueConsultas({ consultas, puede }: FirmQuality): HTMLElement {
  const suyo: HTMLElement = bloque(
    'consultas',
    'Consultas',
    'Lo difícil o discutible que se consultó: qué, a quién, qué se concluyó y cómo se puso en práctica (NIGC 1, párrafo 31, inciso d).',
    laLista(consultas),
    puede.anotar && botones(boton('Anotar una consulta', () => anotarConsulta(suyo))),
  );
  return suyo;
}
