// Las pláticas aparte, a la manera del suplente: cuenta lo que la auditoría tiene anotado, abre el
// documento del que se habla y cita su renglón. No juzga: compara palabras, y lo dice.
import { basename, extname } from 'node:path';
import { documentoDe } from './documentos.ts';
import { renglonParecido } from './palabras.ts';
import type { Paso } from './paso.ts';

type Pasos = readonly Paso[];

interface Fundamento {
  fuente: string;
  dice: string;
}

/** Lo que la persona dijo y chocó: si luego insiste, es en eso. */
let dicho = '';

const PREGUNTA =
  /\?|^\s*(?:hola|buen[oa]s|(?:por )?qué|cómo|cuá|dónde|quién|expl[ií]ca|a ver)(?![\p{L}])/iu;
const ACEPTA =
  /^\s*(?:as[ií]|s[ií]|ok|va|de acuerdo|est[aá] bien|correcto|tienes raz[oó]n|como (?:lo )?recomiendas|me quedo)(?![\p{L}])/iu;
const INSISTE = /\binsisto\b|de todos modos|aun as[ií]/i;

const sinPunto = (texto: string) => texto.replace(/[.\s]+$/, '');
const minuscula = (texto: string) => texto.charAt(0).toLowerCase() + texto.slice(1);
const parrafos = (...partes: (string | null | undefined | false)[]) =>
  partes.filter(Boolean).join('\n\n');

const herramienta = (nombre: string, con: Record<string, unknown>, dice: string): Paso => ({
  usa: `mcp__plugin_varemo_herramientas__${nombre}`,
  con,
  luego: () => [{ dice }],
  // El nombre de una herramienta es para el asistente, no para la persona.
  siFalla: porque => [{ dice: porque.replace(/\s*\([a-z_]+\)/g, '') }],
});

/** Abre el documento que nombra el texto y busca el renglón del que habla. */
function conSuDocumento(
  texto: string,
  sobre: string,
  sigue: (f: Fundamento | null) => Pasos,
): Pasos {
  const ruta = documentoDe(texto);
  if (!ruta) return sigue(null);
  const deOffice = /^\.(?:xls[xm]|docx|csv|txt)$/i.test(extname(ruta));
  return [
    {
      ...(deOffice
        ? { usa: 'mcp__plugin_varemo_herramientas__leer_documento', con: { archivo: ruta } }
        : { usa: 'Read', con: { file_path: ruta } }),
      luego: documento => {
        const dice = renglonParecido(documento, `${texto} ${sobre}`);
        return sigue(dice ? { fuente: basename(ruta), dice } : null);
      },
      siFalla: () => sigue(null),
    },
  ];
}

const QUE_CONFIRME = 'Te lo dejo aquí abajo: léelo y confírmalo, o seguimos platicando.';

// Un pendiente.

interface PendienteDicho {
  titulo?: string;
  observado?: string;
  comprobado?: string;
  pregunta?: string;
  recomendacion?: string;
  fundamento?: { cita?: string; por_que?: string };
}

const explicarPendiente = (p: PendienteDicho): Pasos =>
  conSuDocumento(p.comprobado ?? '', p.observado ?? '', halle => [
    {
      dice: parrafos(
        p.observado,
        p.comprobado && `**Contra qué se comprobó:** ${p.comprobado}`,
        halle && `Abrí “${halle.fuente}” y ahí dice: “${sinPunto(halle.dice)}”.`,
        p.fundamento?.cita && `**${p.fundamento.cita}:** ${p.fundamento.por_que ?? ''}`,
        p.recomendacion ? `**Recomiendo:** ${p.recomendacion}` : p.pregunta,
        'Dime qué respondemos. Si es otra cosa, dime en qué documento se ve.',
      ),
    },
  ]);

function delPendiente(p: PendienteDicho, texto: string): Pasos {
  const concluir = (con: Record<string, unknown>) =>
    herramienta('concluir_pendiente', con, QUE_CONFIRME);
  if (ACEPTA.test(texto) && p.recomendacion) return [concluir({ texto: p.recomendacion })];
  const choca = {
    aviso: `No es lo que se recomendó: ${minuscula(p.recomendacion ?? '')}`,
    tipo: 'criterio',
    fuente: p.comprobado || p.fundamento?.cita || 'El pendiente',
  };
  if (INSISTE.test(texto) && p.recomendacion) {
    const suyo = texto.replace(/^.*?(?:insisto|de todos modos|aun as[ií])[\s:,.]*/i, '').trim();
    return [concluir({ texto: suyo || dicho || texto, ...choca })];
  }
  if (PREGUNTA.test(texto)) return explicarPendiente(p);
  dicho = texto;
  return conSuDocumento(texto, `${p.titulo} ${p.observado}`, fundamento => {
    if (!p.recomendacion) return [concluir({ texto })];
    if (fundamento) return [concluir({ texto, ...choca, fundamento })];
    return [
      {
        dice: parrafos(
          `Eso no es lo que se recomendó: ${minuscula(p.recomendacion!)}`,
          'Dime en qué documento se ve y lo abro. Si no lo hay, dime “insisto” y lo decide el socio.',
        ),
      },
    ];
  });
}

// Un papel que espera información.

interface PapelDicho {
  papel?: string;
  nota?: string;
}

const ACLARA =
  /\bya (?:\S+ )?(?:sub|mand|entreg|est)|\b(?:es|son) |\best[aá]n? en\b|se llama|lleg[oó]/i;

function delPapel({ papel, nota }: PapelDicho, texto: string): Pasos {
  const anotar = (con: Record<string, unknown>, dice: string) =>
    herramienta('anotar_aclaracion', con, dice);
  const choca = {
    aviso: {
      tipo: 'alcance',
      por_que: `“${papel}” está en el alcance de la auditoría y todavía espera: ${minuscula(nota || 'información')}`,
      fuente: 'Programa de trabajo',
    },
  };
  if (INSISTE.test(texto))
    return [anotar({ texto: dicho || texto, ...choca, insiste: true }, QUE_CONFIRME)];
  if (PREGUNTA.test(texto))
    return [
      { dice: parrafos(nota && `A “${papel}” le falta esto: ${nota}`, 'Cuéntame qué sabes.') },
    ];
  dicho = texto;
  return conSuDocumento(texto, `${papel} ${nota}`, halle => {
    if (/no aplica|no (?:hay|existe|tenemos|hace falta)/i.test(texto))
      return halle
        ? [anotar({ texto, archivo: halle.fuente, ...choca, fundamento: halle }, QUE_CONFIRME)]
        : [
            {
              dice: `${choca.aviso.por_que}\n\nDime en qué documento se ve que no aplica y lo abro. Si no lo hay, dime “insisto” y lo decide el socio.`,
            },
          ];
    if (halle)
      return [
        anotar(
          { texto, archivo: halle.fuente },
          `Abrí “${halle.fuente}”: “${sinPunto(halle.dice)}”. Ya lo anoté para la próxima revisión.`,
        ),
      ];
    if (ACLARA.test(texto)) return [anotar({ texto }, 'Ya lo anoté para la próxima revisión.')];
    return [{ dice: `Entendí esto: “${texto.slice(0, 300)}”. ¿En qué archivo está?` }];
  });
}

// Una corrección que chocó con un aviso.

interface CorreccionDicha {
  para?: string;
  que?: string;
  de?: string;
  papel?: string;
  aviso?: { texto?: string; fuente?: string; cita?: string };
  insiste?: { quien?: string; razon?: string };
  de_hechos?: boolean;
}

const explicarCorreccion = (c: CorreccionDicha, pide: string): Pasos =>
  conSuDocumento(c.aviso?.fuente ?? '', `${c.aviso?.cita} ${c.que}`, halle => [
    {
      dice: parrafos(
        `**Lo que se pidió:** ${c.que}${c.de ? ` (${c.de})` : ''}`,
        c.aviso?.texto && `**Con qué choca:** ${c.aviso.texto}`,
        halle && `Abrí “${halle.fuente}” y ahí dice: “${sinPunto(halle.dice)}”.`,
        c.insiste?.razon && `**Por qué insiste:** ${c.insiste.razon}`,
        pide,
      ),
    },
  ]);

function deQuienDecide(c: CorreccionDicha, texto: string): Pasos {
  const concluir = (con: Record<string, unknown>) =>
    herramienta('concluir_correccion', { texto: c.que, argumento: texto, ...con }, QUE_CONFIRME);
  if (PREGUNTA.test(texto))
    return explicarCorreccion(
      c,
      c.de_hechos
        ? 'Es de hechos: se le puede pedir la prueba al cliente o no autorizarse. ¿Qué decides, y por qué?'
        : '¿Lo autorizas o no, y por qué?',
    );
  if (/\bcliente\b|p[ií]de(?:sel|le)/i.test(texto))
    return [
      concluir({
        resultado: 'pedir_al_cliente',
        pide: `El documento que pruebe esto: ${minuscula(c.que ?? '')}`,
      }),
    ];
  if (/\bno\b/i.test(texto)) return [concluir({ resultado: 'no_autoriza' })];
  if (/autoriz/i.test(texto)) return [concluir({ resultado: 'autoriza' })];
  return explicarCorreccion(c, '¿Lo autorizas, no lo autorizas o se le pide la prueba al cliente?');
}

function deQuienLaPidio(c: CorreccionDicha, texto: string): Pasos {
  const concluir = (con: Record<string, unknown>) =>
    herramienta('concluir_correccion', con, QUE_CONFIRME);
  if (ACEPTA.test(texto)) return [concluir({ resultado: 'se_queda' })];
  if (INSISTE.test(texto)) return [concluir({ resultado: 'insiste', texto: c.que })];
  const cambia = /^\s*(?:mejor|c[aá]mbial[ao]|ahora pido)[\s:,]*(.+)/is.exec(texto);
  if (cambia) return [concluir({ resultado: 'cambia', texto: cambia[1] })];
  const explica = () =>
    explicarCorreccion(
      c,
      'Si traes un documento que diga otra cosa, nómbralo y lo abro. Si no, quédate con la evidencia o dime “insisto” y lo decide el socio.',
    );
  if (PREGUNTA.test(texto)) return explica();
  return conSuDocumento(texto, c.que ?? '', halle =>
    halle ? [concluir({ resultado: 'fundamento', ...halle })] : explica(),
  );
}

function leer<T>(variable: string): T | null {
  try {
    return JSON.parse(process.env[variable] ?? 'null');
  } catch {
    return null;
  }
}

/** Null si esta sesión no es una plática aparte. */
export function pasosDePlatica(texto: string): Pasos | null {
  const papel = leer<PapelDicho>('VAREMO_PAPEL');
  if (papel) return delPapel(papel, texto);
  const pendiente = leer<PendienteDicho>('VAREMO_PENDIENTE');
  if (pendiente) return delPendiente(pendiente, texto);
  const correccion = leer<CorreccionDicha>('VAREMO_CORRECCION');
  if (!correccion) return null;
  return correccion.para === 'persona'
    ? deQuienLaPidio(correccion, texto)
    : deQuienDecide(correccion, texto);
}
