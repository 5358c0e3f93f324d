// Lo que chocó con un aviso en un ejercicio, en todos sus casos, como lo arma el plugin: una espera al socio,
// otra la prueba del cliente, y las demás ya entraron o ya se decidieron. La ve quien se diga.
import { esEncargado, puedeDecidir } from '../app/cimientos/nube/comun/decide.ts';
import type { QuienFirma } from '../app/cimientos/nube/comun/derechos.ts';
import type { WhoAmI } from '../app/cimientos/nube/comun/registros.ts';
import type {
  AvisoDeCorreccion,
  CorrectionsView,
  PartnerListItem,
} from '../app/dudas/correcciones/comun/panel.ts';
import { loQueChoco } from '../app/dudas/correcciones/principal/clave.ts';

/**
 * Each text that names the requester takes it from this constant: the default insistio, the "Qué"
 * row that una builds, the label made by the insistio helper and the rows that say who brought a
 * document.
 */
const DIEGO = 'Diego Ramos';
/**
 * Starts in lower case and has no final period because it is used both alone, as the "Pesa" row of
 * C4 and C6, and after "el socio que firma: " in C4.
 */
const PASA = 'pasa la materialidad de ejecución';
/**
 * C4 and C6 share this one object, so a change to it shows in both. The type annotation keeps
 * quien checked against what PartnerListItem accepts instead of widening it to a plain string.
 */
const DEL_SOCIO: PartnerListItem['resuelve'] = { quien: 'socio', por_que: [PASA] };

/**
 * Builds one item from defaults that describe a request already accepted with its grounds, so a
 * caller passes only what differs: C3 changes just materialidad and insistio. aviso and renglones
 * are taken out of the rest because they are worked on here; aviso is the one field the type makes
 * mandatory, since its text and source always go into a row.
 */
const una = (
  id: string,
  donde: string,
  que: string,
  { aviso, renglones, ...mas }: Partial<PartnerListItem> & { aviso: AvisoDeCorreccion },
): PartnerListItem => {
  // The leading space belongs to this piece, so an aviso without cita, as in C3 and C7, ends
  // cleanly after its source. With one, C6 gets " Norma: NIA 500 (Revisada), ¶7." added to the
  // same row.
  const norma = aviso.cita ? ` Norma: ${aviso.cita}.` : '';
  // Order matters here: mas is spread after the defaults so that it wins over them, and renglones
  // comes after mas so the two common rows stay first and the caller's follow. deHechos comes from
  // the tipo of the aviso: "documento" in C6 gives true, "norma" in C4 and "alcance" in C5 give
  // false.
  return {
    id,
    cabeza: `${id} · ${donde}`,
    que,
    aviso,
    insistio: DIEGO,
    materialidad: 'ejecucion',
    estado: 'con_fundamento',
    estadoTexto: 'entró con su fundamento',
    espera: false,
    esperaPrueba: false,
    resuelve: null,
    diferencia: null,
    deHechos: ['cifra', 'documento'].includes(aviso.tipo),
    ...mas,
    renglones: [
      ['Qué', `${que} (lo pidió ${DIEGO})`],
      ['El aviso', `${aviso.texto} Fuente: ${aviso.fuente}.${norma}`],
      ...(renglones ?? []),
    ],
  };
};

/**
 * Makes the label and text pair that renglones holds; as const keeps it a tuple of two instead of
 * an array of strings. Only the day varies, so 3 reads "el 3 de octubre de 2026", and month and
 * year are fixed. C3 and C7 do not call it, and they also set the insistio field to null.
 */
const insistio = (dia: number, razon: string) =>
  ['Insistió sin fundamento', `${DIEGO}, el ${dia} de octubre de 2026: ${razon}`] as const;

/**
 * Two items are still open, and espera is true in both: C4 waits for the partner, while C6 also
 * sets esperaPrueba because it waits for the client. The other three keep both flags false and
 * resuelve null. Moving an item between states means changing estado, estadoTexto, these flags and
 * its rows together, as nothing here derives one from another.
 */
const SOCIO: readonly PartnerListItem[] = [
  una(
    'C4',
    'Nota al aprobar un papel · Antigüedad de saldos · rubro 1500',
    'La estimación no hace falta: el cliente va a cobrar.',
    {
      estado: 'espera_socio',
      estadoTexto: 'espera al socio',
      espera: true,
      aviso: {
        tipo: 'norma',
        cita: 'NIF C-16, párrafo 42',
        texto: 'Sus saldos tienen más de un año y no hay cobros después del cierre.',
        fuente: 'Antigüedad de saldos de diciembre',
      },
      resuelve: DEL_SOCIO,
      renglones: [
        insistio(
          3,
          'El cliente firmó un convenio de pago en enero. Son doce mensualidades con su aval, la primera se depositó el 15 de febrero y la segunda el 15 de marzo, y el gerente de crédito tiene los dos comprobantes en su carpeta. El año pasado debía más, también con atraso, y lo pagó todo antes de la asamblea; sus ventas de este año son mayores y sigue comprando de contado. Registrar la estimación completa dejaría una pérdida que se cancela a los seis meses, y el banco la lee en el estado de resultados.',
        ),
        [
          'Espera al socio',
          'no se aplica hasta que lo platique y lo decida el socio que firma la auditoría, desde su cuenta; lo demás sigue',
        ],
        ['Lo resuelve', `el socio que firma: ${PASA}`],
        ['Pesa', PASA],
      ],
    },
  ),
  una(
    'C6',
    'Corrección a un papel · Revisión de bancos · rubro 500',
    'El depósito de mayo es un préstamo del accionista.',
    {
      estado: 'espera_prueba',
      estadoTexto: 'espera la prueba del cliente',
      espera: true,
      esperaPrueba: true,
      resuelve: DEL_SOCIO,
      aviso: {
        tipo: 'documento',
        cita: 'NIA 500 (Revisada), ¶7',
        texto:
          'El estado de cuenta dice que lo depositó un cliente, y la cartera no trae ningún préstamo.',
        fuente: 'Estado de cuenta de mayo, página 4',
      },
      renglones: [
        insistio(4, 'Me lo dijo el director de finanzas.'),
        [
          'Lo platicó con el socio',
          'el 6 de octubre de 2026, y se le pide la prueba al cliente. Su argumento: Sin el contrato no lo doy por bueno.',
        ],
        [
          'Se le pidió la prueba al cliente',
          'El contrato del préstamo de mayo y el comprobante de su depósito, para el 30 de octubre de 2026 (S7 en la lista del cliente)',
        ],
        [
          'Espera la prueba del cliente',
          'si llega y lo prueba, entra con su fundamento, sin el socio; si no, no se aplica',
        ],
        ['Pesa', PASA],
      ],
    },
  ),
  una(
    'C3',
    'Corrección a un papel · Revisión de bancos · rubro 500',
    'Quita de la conciliación de enero la partida de 10,000.00: ya se cobró.',
    {
      materialidad: 'menor',
      insistio: null,
      aviso: {
        tipo: 'documento',
        texto: 'El estado de cuenta de enero no trae ese cobro: llega hasta el 3 de febrero.',
        fuente: 'Estado de cuenta de enero, página 2',
      },
      renglones: [
        [
          'Su fundamento',
          'Aviso de devolución del banco.pdf (página 1): El banco devolvió el cheque el 28 de enero y lo abonó otra vez el 3 de febrero.',
        ],
        ['Lo comprobó', `el asistente, al abrirlo, el 2 de octubre de 2026; lo trajo ${DIEGO}`],
        ['Pesa', 'cambia la conclusión del papel'],
      ],
    },
  ),
  una(
    'C5',
    'Respuesta a una pregunta · Gastos por comprobar · rubro 1500',
    'No pedir los recibos de viáticos de menos de cien pesos.',
    {
      estado: 'autorizada',
      estadoTexto: 'la autorizó el socio',
      materialidad: 'menor',
      aviso: {
        tipo: 'alcance',
        texto: 'El programa pide revisar unos cuantos de cada concepto.',
        fuente: 'Programa de trabajo, procedimiento 12',
      },
      renglones: [
        insistio(4, 'Son doce recibos y ninguno pasa de cien pesos.'),
        [
          'Lo platicó con el socio',
          'el 7 de octubre de 2026, y lo autoriza. Su argumento: Juntos no llegan a lo trivial.',
        ],
        [
          'Lo autorizó el socio',
          'Jorge Medina (desde su cuenta: el socio que firma la auditoría), el 7 de octubre de 2026: Juntos no llegan a lo trivial, y los de más importe ya se revisaron.',
        ],
        ['Pesa', 'cambia la conclusión del papel'],
      ],
    },
  ),
  una(
    'C7',
    'Aclaración de un papel · Pasivos no registrados · rubro 600',
    'La factura del flete es de enero del año que sigue.',
    {
      materialidad: 'por_saber',
      insistio: null,
      aviso: {
        tipo: 'documento',
        texto: 'El proveedor la cobró en diciembre.',
        fuente: 'Auxiliar de proveedores',
      },
      renglones: [
        [
          'Su fundamento',
          'Carta porte 2231.pdf: La carga salió de Irapuato el 4 de enero de 2027.',
        ],
        ['Lo comprobó', `el asistente, al abrirlo, el 6 de octubre de 2026; lo trajo ${DIEGO}`],
        ['Pesa', 'falta saber cuánto'],
      ],
    },
  ),
];

/**
 * The id and name must stay equal to those of socioQueFirma in QUIENES, and C5 spells the same
 * name in the row about its authorization.
 */
const FIRMA: QuienFirma = { persona_id: 'p1', nombre: 'Jorge Medina' };

/**
 * The three flags are false for everyone built here, so these people differ only in role, name and
 * id.
 */
const persona = (rol: WhoAmI['rol'], nombre: string, personaId: string): WhoAmI => ({
  rol,
  nombre,
  personaId,
  porOmision: false,
  sinNube: false,
  titular: false,
});
/**
 * Two of them share the role of socio but not the id: only socioQueFirma has the "p1" of FIRMA.
 * That lets a view be built for a partner who is not the one signing.
 */
export const QUIENES = {
  encargada: persona('encargado', 'Ana Ruiz', 'p3'),
  otroSocio: persona('socio', 'Rosa Peña', 'p2'),
  socioQueFirma: persona('socio', 'Jorge Medina', 'p1'),
};

/**
 * Built once when the module loads, since none of it depends on who is looking. The markdown
 * repeats the rows of SOCIO, one block per item, but its two counts are written by hand and must
 * follow the estado of C4 and C6. The tallies in avisos are literals too: the 3 for "documento"
 * match C3, C6 and C7, the 1 for "norma" matches C4, and "cifra" has no item in the list.
 */
const CHOCO = loQueChoco({
  socio: SOCIO,
  socioMarkdown: [
    '# Lo que se sostuvo contra un aviso en el ejercicio 2026',
    '**1 espera al socio**: no se aplica hasta que decida el socio que firma, desde su cuenta, después de platicarlo.',
    '**1 espera la prueba del cliente**: si llega y lo prueba, entra con su fundamento; si no, no se aplica.',
    ...SOCIO.map(({ cabeza, renglones }) =>
      [`## ${cabeza}\n`, ...renglones.map(([que, dicho]) => `- **${que}:** ${dicho}`)].join('\n'),
    ),
  ].join('\n\n'),
  avisos: [
    {
      tipo: 'cifra',
      regla: 'La cifra que da la persona no es la de su fuente',
      avisos: 6,
      sostenidos: 4,
      con_desenlace: 6,
      falsos: 4,
      suena_de_mas: true,
    },
    {
      tipo: 'documento',
      regla: 'Un documento dice otra cosa',
      avisos: 3,
      sostenidos: 3,
      con_desenlace: 0,
      falsos: 0,
      suena_de_mas: false,
    },
    {
      tipo: 'norma',
      regla: 'La norma pide otra cosa',
      avisos: 1,
      sostenidos: 1,
      con_desenlace: 0,
      falsos: 0,
      suena_de_mas: false,
    },
  ],
  total: 11,
});

/**
 * Adds to the shared base what depends on the viewer, so decide and esEncargado are worked out
 * again on each call. The spread copies only the top level: the lists inside are the same objects
 * in every view, and changing one would change them all.
 */
export const sostenido = (yo: WhoAmI): CorrectionsView => ({
  ...CHOCO,
  yo,
  firma: FIRMA,
  decide: puedeDecidir(yo, FIRMA),
  esEncargado: esEncargado(yo, []),
});
