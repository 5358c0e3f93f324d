import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { ejemplo } from '../../../app/firma/litigios/principal/ejemplo.ts';
import { programa, python } from '../../de-prueba.ts';
import { auditoriaPorFirmar } from '../de-prueba.ts';

test('cada carta dice qué toca, desde el día en que se mandó hasta que contesta', () => {
  const { calendario, correr, cwd } = auditoriaPorFirmar();
  assert.equal(calendario().litigios, undefined);
  const norte = { abogado: 'Bufete Norte, S.C.', asuntos: ['Laboral: la demanda de un chofer.'] };
  const anotar = (...dichas: object[]) => correr('litigios.py', ['anotar', '--desde', '-'], dichas);
  assert.deepEqual(anotar(norte, { abogado: 'Ana Solís', de: 'casa' }).dicho!.ids, ['L1', 'L2']);
  // Sus asuntos siguen aunque otra vez no se digan, y su nombre entero, aunque se diga en corto.
  for (const abogado of ['BUFETE NORTE, S.C.', 'Bufete Norte'])
    assert.deepEqual(anotar({ abogado }).dicho!.ids, ['L1']);

  const carta = () => {
    const { litigios, antes_de_firmar } = calendario();
    assert.doesNotMatch(antes_de_firmar.impide.join(), /abogado/);
    return { ...litigios.cartas[0], mas: antes_de_firmar.mas.join() };
  };
  assert.deepEqual([carta().estado, carta().falta.length], ['por_mandar', 2]);
  assert.match(carta().mas, /2 abogados.*NIA 501, párrafo 11/);

  const hacer = (cual: string, ...mas: string[]) =>
    correr('litigios.py', [cual, '--abogado', 'L1', ...mas]);
  const mandar = (fecha: string, ...mas: string[]) =>
    hacer('mandada', '--fecha', fecha, '--medio', 'correo', '--quien', '-Ana', ...mas);
  assert.match(mandar('2026-01-20', '--nombre', 'Otro').falla!, /otro abogado/);
  assert.match(mandar('2999-01-01').falla!, /todavía no llega/);
  assert.match(hacer('seguimiento', '--estado', 'directo', '--que', 'x').falla!, /no se manda/);
  mandar('2026-01-10');
  const mandada = { abogado: 'BUFETE NORTE, S.C.', fecha: '2026-01-20' };
  assert.equal(
    mandar(mandada.fecha, '--nombre', mandada.abogado).dicho!.texto,
    ejemplo.litigiosMandada(mandada).texto,
  );
  assert.deepEqual([carta().toca, carta().confirmacion], ['segundo_envio', 'K1']);
  for (const fecha of ['2025-02-10', '2999-02-10'])
    assert.match(
      hacer('seguimiento', '--estado', 'segundo_envio', '--fecha', fecha).falla!,
      /^Ese día no puede ser: la carta se mandó el 20 de enero de 2026/,
    );
  hacer('seguimiento', '--estado', 'segundo_envio', '--fecha', '2026-02-10');
  assert.equal(carta().toca, 'sin_respuesta');
  hacer('seguimiento', '--estado', 'por_la_empresa', '--que', 'No hay más.');
  assert.match(carta().primero, /NIA 505, párrafo 10/);
  // Contestó: lo que falta es comprobar que él la mandó.
  assert.match(carta().mas, /un abogado, “Ana Solís”.*1 confirmación llegó por medio/);
  // Que ya no haga falta comprobarlo tampoco borra lo que contestó. Si sí hace falta, sigue como iba.
  hacer('seguimiento', '--estado', 'no_aplica', '--que', 'Ya no los lleva.');
  assert.match(carta().texto, /: No hay más\. Ya no hace falta el .*: Ya no los lleva\.$/);
  anotar(norte);
  assert.deepEqual([carta().estado, /No hay más/.test(carta().texto)], ['por_la_empresa', true]);
  hacer('seguimiento', '--estado', 'validada', '--que', 'Se le llamó.', '--fecha', '2026-03-01');
  assert.match(
    carta().texto,
    /Contestó por medio de la empresa el .*: No hay más\. Se comprobó que él la mandó el 1 de marzo de 2026: Se le llamó\.$/,
  );
  assert.match(carta().mas, /un abogado, “Ana Solís”/);
  // Lo que contesta directo tampoco se borra, ni lo que se supo de otro modo.
  hacer('seguimiento', '--estado', 'directo', '--que', 'Hay otra demanda.');
  hacer('seguimiento', '--estado', 'alternativos', '--que', 'Una junta.');
  const lasDos =
    'No hay más\\. Se comprobó [^:]*: Se le llamó\\. Contestó directo [^:]*: Hay otra demanda\\.';
  assert.match(carta().texto, new RegExp(`${lasDos} Se hizo otro .*: Una junta\\.$`));
  hacer('seguimiento', '--estado', 'no_aplica', '--que', 'Ya no los lleva.');
  anotar(norte);
  assert.equal(carta().estado, 'alternativos');
  assert.match(carta().texto, new RegExp(`${lasDos} Se hizo otro .*: Una junta\\.$`));
  // Lo último, si se anotó por error, se quita solo; y lo que ya se dijo no se dice dos veces.
  hacer('seguimiento', '--estado', 'enviada', '--que', 'No hubo junta');
  hacer('seguimiento', '--estado', 'directo', '--que', 'Hay otra demanda');
  assert.match(carta().texto, new RegExp(`${lasDos}$`));
  // La que después trae la empresa no tapa la que él mandó, ni al corregirla; con las mismas palabras, es que no la mandó él.
  for (const que of ['Nada.', 'Nada más.', 'Hay otra demanda.']) {
    hacer('seguimiento', '--estado', 'por_la_empresa', '--que', que);
    const [directo, empresa] = ['Contestó directo', `empresa el [^:]*: ${que}`].map(
      una => carta().texto.match(new RegExp(una, 'g'))?.length,
    );
    assert.deepEqual([directo, empresa], [que.startsWith('Nada') ? 1 : undefined, 1]);
  }
  // Tampoco si entre las dos se comprobó la primera.
  for (const estado of ['directo', 'por_la_empresa', 'validada', 'por_la_empresa'])
    hacer('seguimiento', '--estado', estado, '--que', `Dijo ${estado}.`);
  assert.match(carta().texto, /Contestó directo [^:]*: Dijo directo/);
  // Se anotó por error: su carta nunca se mandó, y ya no se espera. Si sí la lleva, vuelve.
  const deAna = ['--abogado=L2', '--estado=no_aplica', '--que=Ya no los lleva.'];
  assert.equal(correr('litigios.py', ['seguimiento', ...deAna]).falla, null);
  assert.doesNotMatch(carta().mas, /Ana Solís/);
  assert.deepEqual(anotar({ abogado: 'Ana Solís' }).dicho!.ids, ['L2']);
  assert.match(carta().mas, /un abogado, “Ana Solís”/);

  // Del asistente que sólo dice el asunto que se agrega, alguien lee cuál quita.
  const deUnaSesion = { cwd, entorno: { VAREMO_AUTOR: 'el asistente' } };
  const conSus = (...asuntos: string[]) =>
    programa('litigios.py', ['anotar', '--desde', '-'], {
      ...deUnaSesion,
      entrada: [{ abogado: 'Ana Solís', asuntos }],
    }).falla;
  assert.deepEqual(
    [conSus('Uno'), conSus('Dos'), conSus('Uno', 'Dos')],
    [null, 'La carta a Ana Solís ya no pregunta por “Uno”, sino por “Dos”.', null],
  );

  // De lo que se supo después de mandarla no se le preguntó.
  assert.equal(anotar(norte).dicho!.sigue, undefined);
  const conOtro = { ...norte, asuntos: [...norte.asuntos, 'Fiscal'] };
  assert.match(anotar(conOtro).dicho!.sigue, /ya se mandó, y no llevaba “Fiscal”/);

  // Se anotó que se había mandado, y era la de otro.
  hacer('seguimiento', '--estado', 'por_mandar', '--que', 'Se mandó la de Ana.');
  assert.deepEqual([carta().estado, carta().confirmacion], ['por_mandar', undefined]);
  mandar('2026-03-02');
  assert.deepEqual([carta().estado, carta().confirmacion], ['enviada', 'K2']);
  // Ya no hacía falta, y después se supo que sí lleva algo: su respuesta se espera otra vez.
  hacer('seguimiento', '--estado', 'no_aplica', '--que', 'Ya no los lleva.');
  assert.equal(carta().estado, 'no_aplica');
  anotar(norte);
  assert.equal(carta().estado, 'enviada');

  const docx = join(cwd, 'carta.docx');
  const { markdown } = hacer('carta', '--docx', docx).dicho!;
  assert.ok(existsSync(docx));
  assert.match(markdown, /- Laboral: la demanda de un chofer\.\n/);
  // Va en papel de la empresa: sin esto, el abogado no sabe a quién contestarle.
  assert.match(markdown, /a la atención de Julián Ortega, en \*\*\[correo o domicilio/);
  assert.match(hacer('carta', '--abogado', 'L9').falla!, /No se encontró esa carta/);

  // Con su título es la misma persona; con otro título puede ser otra.
  const conTitulo = [{ abogado: 'Lic. Ana Solís' }, { abogado: 'Dra. Ana Solís' }];
  assert.deepEqual(anotar(...conTitulo).dicho!.ids, ['L2', 'L3']);
  // Quien la leyó todavía sin título también la anota.
  assert.equal(mandar('2026-01-20', '--abogado=L2', '--nombre=Ana Solís').falla, null);
});

test('quien firma sabe lo que a los estados les falta registrar o revelar, hasta que se corrige', () => {
  const { calendario, correr } = auditoriaPorFirmar();
  const hallado = (dicho: object) =>
    correr('litigios.py', ['hallado', '--desde', '-'], dicho).falla;
  const sabe = () =>
    calendario()
      .antes_de_firmar.mas.filter((una: string) => /litigios/.test(una))
      .join();
  assert.match(hallado({ provisiones: ['mucho'] })!, /Di los importes/);
  assert.equal(hallado({ provisiones: [200_000], honorarios: 15_000, por_revelar: 1 }), null);
  assert.equal(
    sabe(),
    'en los litigios y reclamaciones, falta registrar $215,000.00 (1 provisión y honorarios de abogados) y 1 asunto falta de revelar como pasivo contingente: son incorrecciones; el socio que firma decide si son materiales (NIF C-9, por verificar, y NIA 450, párrafo 11)',
  );
  assert.equal(hallado({}), null);
  assert.equal(sabe(), '');
});

test('la carta de otra compu también la sabe quien firma, y va en el memorándum de cualquiera', () => {
  const alla = auditoriaPorFirmar();
  alla.correr('litigios.py', ['anotar', '--desde', '-'], [{ abogado: 'Bufete Norte, S.C.' }]);
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from expediente.litigios import para_las_demas, sin_respuesta
from firma.aprisa import ver as llegaron
from firma.caso import Caso
from firma.cierre.del_informe import memorandum
from firma.cierre.sabido import Sabido
from firma.litigios import ver
alla = Path(sys.argv[1]), "2026"
papeles.las_demas = lambda *_: [{"persona": "Ana Solís", "abogados": sin_respuesta(*alla), "cartas_a_abogados": para_las_demas(*alla)}, {}]
caso = Caso(Path("."), "2026", date.today())
dicho = ver(caso)
cartas = [[una["estado"], una["texto"]] for una in (dicho.datos or {}).get("cartas", [])]
print(json.dumps([[*dicho.mas, *llegaron(caso).mas], memorandum(Sabido(caso))["markdown"], cartas]))`;
  const aqui = auditoriaPorFirmar();
  const sabe = (): [string[], string, [string, string][]] => {
    const { salida } = python(['-c', guion, alla.cwd], { cwd: aqui.cwd });
    return JSON.parse(salida.trim().split('\n').at(-1)!);
  };
  const [mas, memorandum] = sabe();
  assert.match(memorandum, /\*\*Bufete Norte, S\.C\.:\*\* Falta mandarla/);
  assert.match(
    mas.join(),
    /^en la compu de Ana Solís, falta la respuesta de un abogado, “Bufete Norte, S\.C\.”/,
  );
  // Aquí también se anotó, en corto y con título, y allá ya se mandó.
  aqui.correr('litigios.py', ['anotar', '--desde', '-'], [{ abogado: 'Lic. Bufete Norte' }]);
  const mandar = '--abogado L1 --fecha 2026-01-20 --medio correo --quien Ana'.split(' ');
  assert.equal(alla.correr('litigios.py', ['mandada', ...mandar]).falla, null);
  const [, ya, [suya]] = sabe();
  // En su renglón tampoco se pide mandarla otra vez.
  assert.equal(suya![0], 'enviada');
  assert.match(suya![1], /^En la compu de Ana Solís, se mandó el 20 de enero/);
  assert.match(
    ya,
    /Norte, S\.C\.:\*\* Se mandó el 20 de enero de 2026 .*\. Lo que toca: el segundo envío/,
  );
  assert.doesNotMatch(ya, /Falta mandarla/);
  // Aquí también se anotó que se mandó, y allá que se mandó otra vez: ya no toca el segundo envío.
  assert.equal(aqui.correr('litigios.py', ['mandada', ...mandar]).falla, null);
  const otraVez = '--abogado L1 --estado segundo_envio --fecha 2026-02-05'.split(' ');
  assert.equal(alla.correr('litigios.py', ['seguimiento', ...otraVez, '--que=']).falla, null);
  const [, conElSegundo, [mandadaDosVeces]] = sabe();
  for (const dicho of [conElSegundo, mandadaDosVeces![1]])
    assert.match(dicho, /Se mandó otra vez el 5 de febrero/);
  const llego = ['seguimiento', '--abogado=L1', '--estado=directo', '--que=Nada nuevo'];
  assert.equal(alla.correr('litigios.py', llego).falla, null);
  // Aquí no se anotó que contestó.
  const contestada = () => {
    const [mas, memorandum, [enSuRenglon]] = sabe();
    assert.match(memorandum, /Norte, S\.C\.:\*\* Se mandó .* Contestó directo al despacho/);
    assert.deepEqual([enSuRenglon![0], mas], ['directo', []]);
  };
  contestada();
  // O se anotó que llegó por la empresa: allá ya se sabe que la mandó él.
  const porLaEmpresa = ['seguimiento', '--abogado=L1', '--estado=por_la_empresa', '--que=Nada'];
  assert.equal(aqui.correr('litigios.py', porLaEmpresa).falla, null);
  contestada();
  // Después le llegó también a alguien aquí, y no dice lo mismo: ninguna tapa a la otra.
  const otraCosa = ['seguimiento', '--abogado=L1', '--estado=directo', '--que=Debe $4,250,000.00'];
  assert.equal(aqui.correr('litigios.py', otraCosa).falla, null);
  const [, conLasDos, [conSusDos]] = sabe();
  for (const dicho of [conLasDos, conSusDos![1]])
    assert.match(
      dicho,
      /Contestó por medio de la empresa el [^:]*: Nada\. Contestó directo al despacho el [^:]*: Debe \$4,250,000\.00\. También contestó directo al despacho el [^:]*: Nada nuevo\./,
    );
  // Con las mismas palabras es la misma.
  assert.equal(aqui.correr('litigios.py', llego.with(-1, '--que=Nada nuevo.')).falla, null);
  assert.doesNotMatch(sabe()[1], /También/);
});

test('lo que contesta un abogado se anota también en la compu que no mandó su carta', () => {
  const { cwd, correr } = auditoriaPorFirmar();
  correr('litigios.py', ['anotar', '--desde', '-'], [{ abogado: 'Bufete Norte' }]);
  const guion = `
import sys
from datetime import date
from pathlib import Path
from expediente import litigios
mandada = {"fecha": "2026-01-20", "medio": "correo", "quien": "Ana"}
alla = {"id": "K7", "estado": sys.argv[2], "que": "Una demanda", "mandada": mandada}
carta = {"abogado": "Bufete Norte, S.C.", "confirmacion": alla}
dicha = {"estado": sys.argv[1], "que": "Nada nuevo"}
litigios.seguir(Path("."), "2026", "L1", dicha, date.today(), [{}, {"cartas_a_abogados": [carta]}])`;
  const anotar = (estado: string, alla = 'enviada') =>
    python(['-c', guion, estado, alla], { cwd }).salida;
  assert.match(anotar('por_mandar'), /se anotó como mandada en otra compu/);
  for (const [estado, llego] of [
    // Sin anotarla aquí como mandada, allá se seguiría esperando.
    ['no_aplica', 'Ya no hace falta'],
    ['directo', 'Contestó directo'],
  ] as const) {
    assert.equal(anotar(estado), '');
    const [suya] = correr('litigios.py', ['ver']).dicho.cartas;
    assert.ok(suya.texto.startsWith(`Se mandó el 20 de enero de 2026 por correo. ${llego}`));
  }
  // Lo que allá contestó no tapa lo que contestó aquí, aunque lo que se hizo después se anote otra vez.
  for (const _ of ['', 'corregida']) assert.equal(anotar('alternativos', 'directo'), '');
  assert.match(
    correr('litigios.py', ['ver']).dicho.cartas[0].texto,
    /Contestó directo [^:]*: Nada nuevo/,
  );
});

test('con el informe ya fechado, de lo que no se hizo no se dice que falta hacerlo', () => {
  const { correr, dejar, calendario } = auditoriaPorFirmar();
  const abogados = ['Bufete Norte, S.C.', 'Eva Luna'].map(abogado => ({ abogado }));
  correr('litigios.py', ['anotar', '--desde', '-'], abogados);
  const mandada = ['--abogado=L2', '--fecha=2026-01-10', '--medio=correo', '--quien=Ana'];
  assert.equal(correr('litigios.py', ['mandada', ...mandada]).falla, null);
  correr('litigios.py', ['hallado', '--desde', '-'], { honorarios: 15_000 });
  const legajo = { fechado: { fecha: '2026-02-15' } };
  const del2026 = { rubros: [], papeles: [], legajo };
  dejar('avance', { version: 1, ejercicios: { 2026: del2026 } });
  const { litigios, cuadre_final, antes_de_firmar } = calendario();
  assert.match(litigios.cartas[0].texto, /^El informe se fechó sin que se anotara si se mandó/);
  assert.match(litigios.cartas[1].texto, /El informe se fechó sin su respuesta/);
  assert.equal(litigios.cartas[1].primero, null);
  assert.match(antes_de_firmar.mas.join(), /el informe se fechó sin la respuesta de 2 abogados/);
  assert.match(antes_de_firmar.mas.join(), /honorarios de abogados\): son incorrecciones \(NIF/);
  assert.match(cuadre_final.texto, /no se cuadró\.$/);
  // Contesta antes de que se cierre el legajo: lo que se sella no deja creer que se sabía al firmar.
  const alContestar = (fecha: string) => {
    const llego = ['--abogado=L2', '--estado=directo', '--que=Nada nuevo', `--fecha=${fecha}`];
    assert.equal(correr('litigios.py', ['seguimiento', ...llego]).falla, null);
    return calendario().litigios.cartas[1].texto;
  };
  assert.match(alContestar('2026-02-16'), /Nada nuevo\. El informe ya se había fechado\.$/);
  assert.match(alContestar('2026-02-15'), /Nada nuevo\.$/);
});
