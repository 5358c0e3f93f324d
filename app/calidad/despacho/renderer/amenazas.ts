// Lo que pudiera amenazar la independencia o la ética, y lo que ya se incumplió.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { Amenaza, CategoriaDeAmenaza, DecisionDeAmenaza } from '../comun/registros.ts';
import { abrirCaja, escoger, escribir, opcionesDe } from './caja.ts';
import { mandar } from './marco.ts';
import { bloque, boton, botones, chips, detalle, etiquetado, fila, listaCorta } from './piezas.ts';

const TIPOS: Readonly<Record<CategoriaDeAmenaza, string>> = {
  interes_propio: 'Interés propio',
  autorrevision: 'Autorrevisión',
  interceder: 'Interceder por el cliente',
  familiaridad: 'Familiaridad',
  intimidacion: 'Intimidación',
};
const DECISIONES: Readonly<Record<DecisionDeAmenaza, string>> = {
  aceptable: 'Queda en un nivel aceptable',
  salvaguarda: 'Con una salvaguarda',
  no_seguir: 'Se quita o no se sigue',
  atendido: 'Se atendió',
};
const SE_DECIDE = {
  amenaza: opcionesDe<DecisionDeAmenaza>({
    aceptable: 'Nivel aceptable',
    salvaguarda: DECISIONES.salvaguarda,
    no_seguir: DECISIONES.no_seguir,
  }),
  incumplimiento: opcionesDe<DecisionDeAmenaza>({
    atendido: 'Se atendió su causa y su consecuencia',
    no_seguir: 'No se sigue con el encargo',
  }),
};
const QUE_ES = opcionesDe<Amenaza['clase']>({
  amenaza: 'Una amenaza',
  incumplimiento: 'Un incumplimiento',
});

function decidir(renglon: HTMLElement, { id, clase }: Amenaza): void {
  const opciones = SE_DECIDE[clase];
  const decision = escoger('Lo que se decide', opciones, opciones[0]!.valor);
  const texto = escribir('Por qué, y qué se hace', {
    minimo: 10,
    falta: 'Escribe por qué, y qué se hace.',
  });
  abrirCaja(renglon, {
    pregunta: '¿Qué decide el despacho?',
    texto:
      'Lo decide quien responde por la independencia, con su porqué (NIGC 1, párrafo 34, inciso a).',
    boton: 'Guardar',
    campos: [decision, texto],
    alGuardar: () =>
      mandar(
        { tipo: 'amenaza_decidir', id, decision: decision.valor(), texto: texto.valor() },
        'amenazas',
      ),
  });
}

function conCual({ auditoria, decision }: Amenaza): string {
  if (!auditoria) return '';
  const detenido = decision ? '' : ': mientras no se decida, su informe no se fecha';
  return ` ${conPunto(`Con ${auditoria}${detenido}`)}`;
}

function filaDeAmenaza(una: Amenaza, puede: boolean): HTMLElement {
  const { id, texto, clase, categoria, decision, decidio, quien, fecha } = una;
  const seIncumplio = clase === 'incumplimiento';
  const renglon = fila(
    id,
    texto,
    [
      seIncumplio
        ? { texto: 'Incumplimiento', tono: 'rojo' }
        : { texto: (categoria && TIPOS[categoria]) || 'Amenaza' },
      decision
        ? { texto: DECISIONES[decision.decision] ?? 'Decidida', tono: 'ok' }
        : { texto: 'Por decidir', tono: 'espera' },
    ],
    detalle(`${seIncumplio ? 'Lo' : 'La'} anotó ${quien} el ${diaEnLetra(fecha)}.${conCual(una)}`),
    decision && etiquetado(`Lo decidió ${decidio}`, decision.texto),
  );
  const abrir = () => decidir(renglon, una);
  return con(renglon, puede && !decision && botones(boton('Decidir', abrir)));
}

function anotarAmenaza(suyo: HTMLElement, { auditorias = [] }: FirmQuality): void {
  const queEs = escoger('Qué es', QUE_ES, 'amenaza', {
    alCambiar() {
      const esAmenaza = queEs.valor() === 'amenaza';
      tipo.caja.hidden = !esAmenaza;
      // También corre mientras la caja se abre, al regresar lo que se dejó escrito.
      const actuar = tipo.caja.closest('form')!.querySelector('.hoja-acciones > .boton-acento')!;
      actuar.textContent = esAmenaza ? 'Anotarla' : 'Anotarlo';
    },
  });
  const tipo = escoger('De qué tipo', opcionesDe(TIPOS), 'familiaridad');
  const ofrecidas = auditorias.map(({ empresa, nombre }) => ({ valor: empresa, texto: nombre }));
  const ninguna = { valor: '', texto: 'Ninguna en particular' };
  const cual = escoger('Con qué auditoría', [...ofrecidas, ninguna], '');
  cual.caja.hidden = ofrecidas.length === 0;
  const texto = escribir('Qué pasa', { minimo: 10, falta: 'Escribe qué pasa.' });
  abrirCaja(suyo, {
    pregunta: 'Una amenaza o un incumplimiento',
    texto:
      'Lo que pudiera amenazar la independencia o la ética de alguien del despacho, o lo que ya se incumplió. Sin datos del cliente.',
    boton: 'Anotarla',
    campos: [queEs, tipo, cual, texto],
    alGuardar() {
      const clase = queEs.valor();
      const empresa = cual.valor();
      return mandar(
        {
          tipo: 'amenaza',
          clase,
          categoria: clase === 'amenaza' ? tipo.valor() : null,
          texto: texto.valor(),
          ...(empresa && { empresa }),
        },
        'amenazas',
      );
    },
  });
}

function lasDeOtros(cuantas: number): string {
  if (cuantas === 0) return '';
  const hay = cuantas === 1 ? 'otra, de otra persona' : `otras ${cuantas}, de otras personas`;
  return `Hay ${hay}: las ven quien responde por la independencia y el responsable final.`;
}

export function bloqueAmenazas(datos: FirmQuality): HTMLElement {
  const { amenazas, amenazas_de_otros: deOtros = 0, puede } = datos;
  const decididas = amenazas.filter(({ decision }) => decision).length;
  const porDecidir = amenazas.length - decididas;
  const otras = lasDeOtros(deOtros);
  const enOrden = amenazas
    .toReversed()
    .toSorted((una, otra) => Number(una.decision !== null) - Number(otra.decision !== null));
  const suyo: HTMLElement = bloque(
    'amenazas',
    'Amenazas e incumplimientos',
    'Lo que pudiera amenazar la independencia o la ética, y lo que ya se incumplió. Lo anota cualquiera; lo decide quien responde por la independencia (NIGC 1, párrafo 34, inciso a). Si es con una auditoría, su informe no se fecha mientras no se decida.',
    otras && nodo('p', 'nota', otras),
    chips(
      porDecidir > 0 && { texto: `${porDecidir} por decidir`, tono: 'espera' },
      decididas > 0 && { texto: plural(decididas, 'decidida', 'decididas'), tono: 'ok' },
    ),
    amenazas.length > 0
      ? listaCorta('amenazas', enOrden, una => filaDeAmenaza(una, puede.independencia))
      : nodo('p', 'nota', otras ? 'Ninguna tuya.' : 'Ninguna anotada.'),
    puede.anotar && botones(boton('Anotar una amenaza', () => anotarAmenaza(suyo, datos))),
  );
  return suyo;
}
