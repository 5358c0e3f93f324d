// El registro de calidad del despacho, pedido por su gente.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type {
  FirmQuality,
  FirmQualityChange,
} from '../../../app/calidad/despacho/comun/registros.ts';
import { crearGente } from '../de-prueba.ts';
import { DIA } from '../pedido.ts';

const CONCLUSION = 'Se revisó cada riesgo con los socios y las respuestas alcanzan.';

async function crear(desde = '2026-10-09T18:00:00Z') {
  let ahora = Date.parse(desde);
  const gente = await crearGente(() => ahora);
  const { ids, pedir } = gente;
  const leer = async (quien: string): Promise<FirmQuality> =>
    (await pedir(quien, 'GET /v1/despacho/calidad')).dicho;
  /** Lo que contesta: el registro, o la frase con la que dijo que no. */
  async function anotar(quien: string, cambio: FirmQualityChange) {
    const { codigo, dicho } = await pedir(quien, 'POST /v1/despacho/calidad', cambio);
    return codigo === 200 ? { datos: dicho as FirmQuality } : { no: String(dicho.error), codigo };
  }
  async function hecho(quien: string, cambio: FirmQualityChange): Promise<FirmQuality> {
    const { datos, no } = await anotar(quien, cambio);
    assert.ok(datos, no);
    return datos;
  }
  async function responde(quien: string, papel: string) {
    await pedir('titular', 'POST /v1/despacho/responsables', { papel, id: ids[quien] });
    await pedir(quien, 'POST /v1/despacho/responsables', { aceptar: papel });
  }
  /** La llevó esa compu, la firmó esa persona y su legajo ya se cerró. */
  async function terminadas(quien: string, cuales: Record<string, string>) {
    await pedir('titular', 'POST /v1/vistas/copia', { prender: true });
    const auditorias = Object.entries(cuales).map(([nombre, firma]) => ({
      huella: gente.empresa(nombre),
      ejercicio: '2025',
      firma,
      nombre: gente.cifrado(nombre),
      identidad: gente.cifrado(nombre),
      carpetas: gente.cifrado('[]'),
    }));
    await pedir(quien, 'POST /v1/auditorias/anunciar', { auditorias });
    for (const { huella } of auditorias) await publicar(quien, huella, 1);
  }
  /** Como su compu: si la nube ya no la quiere, no la manda. */
  async function publicar(quien: string, empresa: string, version: number) {
    const copia = { empresa, ejercicio: '2025', manifiesto: 'eA==', piezas: [], cerrado: true };
    const { dicho } = await pedir(quien, 'POST /v1/vistas/como-esta', copia);
    if (dicho.cerrada) return false;
    await pedir(quien, 'POST /v1/vistas/publicar', { ...copia, version, epoca: 1 });
    return true;
  }
  return {
    ...gente,
    leer,
    anotar,
    hecho,
    responde,
    terminadas,
    publicar,
    pasan(dias: number) {
      ahora += dias * DIA;
    },
  };
}

test('la matriz se aprueba entera y como se leyó; después pide revisarse si algo cambió', async () => {
  const { anotar, hecho, leer, pasan, pedir, ids } = await crear();
  const { matriz } = await leer('titular');
  const aprobar = (huella: string) =>
    ({ tipo: 'matriz_aprobar', huella, conclusion: CONCLUSION, version: '0.1.0' }) as const;
  assert.match((await anotar('titular', aprobar(matriz.huella))).no!, /por valorar/);

  const riesgos = matriz.componentes.flatMap(uno => uno.riesgos);
  for (const { id: riesgo, varemo } of riesgos)
    await hecho('titular', {
      tipo: 'matriz_valorar',
      riesgo,
      valor: 'medio',
      respuesta: varemo.length > 0 ? null : 'Lo revisan dos socios juntos.',
    });
  const leida = (await leer('titular')).matriz.huella;
  const propio = { componente: 'recursos', texto: 'Todo depende de una sola persona.' };
  const conPropio = await hecho('titular', {
    tipo: 'matriz_riesgo',
    ...propio,
    valor: 'alto',
    respuesta: 'Se capacita a otra.',
  });
  assert.match((await anotar('titular', aprobar(leida))).no!, /cambió mientras la leías/);
  const aprobada = (await hecho('titular', aprobar(conPropio.matriz.huella))).matriz;
  assert.deepEqual([aprobada.estado, aprobada.aprobaciones.length], ['aprobada', 1]);
  // A quien la leía mientras no se le pide revisarla otra vez.
  assert.match((await anotar('titular', aprobar(leida))).no!, /^Ya la aprobó/);

  await pedir('titular', 'POST /v1/personas/rol', { id: ids.encargada, rol: 'socio' });
  pasan(400);
  const riesgo = riesgos[0]!.id;
  const { matriz: despues } = await hecho('titular', {
    tipo: 'matriz_valorar',
    riesgo,
    valor: 'bajo',
    respuesta: null,
  });
  assert.deepEqual([despues.estado, despues.porque], ['por_revisar', ['cambio', 'socios', 'anio']]);
  const otra = (await hecho('titular', aprobar(despues.huella))).matriz;
  assert.deepEqual([otra.estado, otra.aprobaciones.length], ['aprobada', 2]);
});

test('quien cambia lo que alguien más acaba de decidir lo ve antes, y lo suyo siempre se anota', async () => {
  const { anotar, hecho, leer, responde, terminadas, ids } = await crear();
  await responde('socio', 'operativo');
  await responde('encargada', 'final');
  const [riesgo] = (await leer('socio')).matriz.componentes[0]!.riesgos;
  const valorar = (valor: 'alto' | 'bajo', visto: string | null | undefined) =>
    ({ tipo: 'matriz_valorar', riesgo: riesgo!.id, valor, respuesta: null, visto }) as const;
  const queda = ({ matriz }: FirmQuality) => matriz.componentes[0]!.riesgos[0]!;
  const primera = queda(await hecho('socio', valorar('alto', null)));
  await hecho('socio', valorar('alto', null));
  assert.match((await anotar('encargada', valorar('bajo', null))).no!, /^Julián Ortega lo valoró/);
  const { fecha } = queda(await leer('encargada'));
  assert.equal(primera.valor, 'alto');
  assert.equal(queda(await hecho('encargada', valorar('bajo', fecha))).valor, 'bajo');
  assert.equal(queda(await hecho('socio', valorar('alto', undefined))).valor, 'alto');

  await terminadas('encargada', { Norte: ids.socio! });
  const [una] = (await hecho('titular', { tipo: 'sortear' })).inspecciones;
  const asignar = (quien: string, inspector: string) =>
    anotar(quien, { tipo: 'inspeccion_asignar', id: una!.id, inspector, visto: null });
  assert.ok((await asignar('titular', ids.auxiliar!)).datos);
  assert.ok((await asignar('titular', ids.auxiliar!)).datos, 'es la misma');
  assert.match((await asignar('titular', 'titular')).no!, /^Rosa Peña ya se la asignó a Luis Mora/);
});

test('el sorteo no se repite, y la inspecciona alguien que no estuvo en ella', async () => {
  const { anotar, hecho, leer, terminadas, publicar, ids, pedir, empresa, pasan } = await crear();
  await terminadas('encargada', { Norte: ids.socio!, Sur: ids.socio!, Este: 'titular' });
  const { por_sortear } = await leer('titular');
  assert.deepEqual(por_sortear.map(({ terminadas: n }) => n).sort(), [1, 2]);

  const salieron = (await hecho('titular', { tipo: 'sortear' })).inspecciones;
  assert.equal(salieron.length, 2);
  await hecho('titular', { tipo: 'ciclo', anios: 1 });
  const otraVez = await hecho('titular', { tipo: 'sortear' });
  assert.deepEqual(
    otraVez.inspecciones.map(una => una.empresa),
    salieron.map(una => una.empresa),
  );

  const una = salieron.find(({ candidatas }) => candidatas === 2)!;
  const pueden = una.elegibles!.filter(({ por_que }) => por_que.length === 0);
  assert.deepEqual(pueden.map(({ id }) => id).sort(), [ids.auxiliar, 'titular'].sort());
  assert.equal((await leer('auxiliar')).inspecciones[0]!.elegibles, undefined);
  const asignar = (quien: string) =>
    ({ tipo: 'inspeccion_asignar', id: una.id, inspector: ids[quien]! }) as const;
  assert.match((await anotar('titular', asignar('encargada'))).no!, /la llevó en su compu/);

  const copias = async () => (await pedir('auxiliar', 'POST /v1/vistas', {})).dicho.vistas;
  // Un mes después de cerrarse ya no hay copia: vuelve mientras alguien la inspecciona.
  pasan(31);
  assert.deepEqual(await copias(), []);
  assert.equal(await publicar('encargada', una.empresa, 2), false);
  await hecho('titular', asignar('auxiliar'));
  assert.equal(await publicar('encargada', una.empresa, 2), true);
  // También si quien la llevaba ya la quitó de su lista.
  await pedir('encargada', 'POST /v1/auditorias/anunciar', { auditorias: [] });
  pasan(31);
  assert.deepEqual(
    (await copias()).map((copia: { empresa: string; porque: string; se_borra?: string }) => [
      copia.empresa,
      copia.porque,
      copia.se_borra,
    ]),
    [[una.empresa, 'inspeccion', undefined]],
  );
  const { dicho: cuenta } = await pedir('auxiliar', 'GET /v1/cuenta');
  assert.deepEqual([cuenta.calidad_espera.inspecciones, cuenta.ve_vistas], [1, true]);

  const { preguntas } = await leer('auxiliar');
  const respuestas = Object.fromEntries(preguntas.map(({ id }) => [id, 'hallazgo' as const]));
  const concluir = {
    tipo: 'inspeccion_concluir',
    id: una.id,
    respuestas,
    conclusion: CONCLUSION,
    hallazgos: [
      { texto: 'Tres papeles se aprobaron después de la fecha.', deficiencia: true },
      { texto: 'Una liga ya no abre.', deficiencia: false },
    ],
  } as const;
  assert.equal((await anotar('titular', concluir)).codigo, 403);
  assert.match((await anotar('auxiliar', { ...concluir, hallazgos: [] })).no!, /uno por renglón/);
  const concluida = await hecho('auxiliar', concluir);
  assert.deepEqual(
    concluida.deficiencias.map(d => [d.origen, d.inspeccion, d.quien, d.estado]),
    [['inspeccion', una.id, 'Luis Mora', 'sin_causa']],
  );
  assert.deepEqual(await copias(), [], 'ya no la necesita');

  // El año que sigue toca otra vez, y la que ya se inspeccionó no vuelve a salir.
  pasan(365);
  const { inspecciones } = await hecho('titular', { tipo: 'sortear' });
  assert.equal(inspecciones.length, 3);
  const suyas = [empresa('Norte'), empresa('Sur')];
  assert.notEqual(inspecciones[2]!.empresa, una.empresa);
  assert.ok(suyas.includes(inspecciones[2]!.empresa));
});

test('quien hizo una auditoría no la inspecciona aunque después la saquen de su equipo', async () => {
  const { anotar, hecho, terminadas, ids, pedir, empresa, cifrado } = await crear();
  const equipo = {
    nombre: cifrado('Norte'),
    personas: [ids.encargada],
    empresas: [empresa('Norte')],
  };
  const { id } = (await pedir('titular', 'POST /v1/equipos', equipo)).dicho;
  // El titular aprobó ahí un papel.
  const aprobo = { huella: 'a'.repeat(64), auditoria: empresa('Norte'), ejercicio: '2025' };
  await pedir('titular', 'POST /v1/firmas', { ...aprobo, aprueba: true });
  await terminadas('socio', { Norte: ids.socio! });
  await pedir('titular', 'POST /v1/equipos', { id, quitar: true });
  const [una] = (await hecho('titular', { tipo: 'sortear' })).inspecciones;
  for (const inspector of [ids.encargada!, 'titular']) {
    const asignar = { tipo: 'inspeccion_asignar', id: una!.id, inspector } as const;
    assert.match((await anotar('titular', asignar)).no!, /estuvo en su equipo/);
  }
});

test('una deficiencia avanza paso por paso, y nadie le escribe encima a otra persona', async () => {
  const { anotar, hecho, responde, ids } = await crear();
  await responde('socio', 'seguimiento');
  const texto = 'No se evaluó a un proveedor.';
  const nueva = { tipo: 'deficiencia', texto, origen: 'proveedor' } as const;
  assert.equal((await anotar('titular', nueva)).codigo, 403, 'ya responde alguien más');
  const largo = 'Falló otra vez. '.repeat(1000);
  assert.match((await anotar('socio', { ...nueva, texto: largo })).no!, /muy largo/);
  await hecho('socio', nueva);
  const { deficiencias } = await hecho('socio', nueva);
  assert.equal(deficiencias.length, 1, 'lo que se manda otra vez porque no contestó es lo mismo');

  const { id } = deficiencias[0]!;
  const accion = (que: string, para = '2026-11-09') =>
    ({ tipo: 'deficiencia_accion', id, texto: que, responsable: ids.encargada!, para }) as const;
  const prueba = { tipo: 'deficiencia_prueba', id, texto: 'Se revisaron tres.' } as const;
  assert.equal((await anotar('socio', accion('Se evalúa cada año.'))).codigo, 409);
  const causa = {
    tipo: 'deficiencia_causa',
    id,
    causa: 'Nadie lo tenía a su cargo.',
    por_que_aqui: 'Es el único proveedor nuevo.',
    grave: true,
    generalizada: false,
  } as const;
  await hecho('socio', causa);
  assert.match((await anotar('socio', { ...causa, grave: false })).no!, /ya cambió/);
  assert.equal((await anotar('socio', accion('Se evalúa cada año.', '2026-10-08'))).codigo, 400);
  await hecho('socio', accion('Se evalúa cada año.'));
  await hecho('socio', { ...prueba, funciono: false });
  await hecho('socio', accion('Lo evalúa quien lo contrata.'));
  const { deficiencias: quedan } = await hecho('socio', { ...prueba, funciono: true });
  const { estado, acciones, pruebas } = quedan[0]!;
  assert.deepEqual([estado, acciones.length, pruebas.length], ['corregida', 2, 2]);
  assert.equal(acciones[0]!.responsable, 'Ana Solís');
});

test('una amenaza con una auditoría detiene su informe hasta que la decide quien le toca', async () => {
  const { anotar, hecho, leer, responde, empresa, pedir } = await crear();
  await responde('socio', 'independencia');
  const norte = empresa('Norte');
  const texto = 'Su contadora es mi hermana.';
  const suya = { tipo: 'amenaza', clase: 'amenaza', categoria: 'familiaridad', texto } as const;
  await hecho('auxiliar', { ...suya, empresa: norte });
  await hecho('encargada', { ...suya, clase: 'incumplimiento', categoria: null });
  const ven = async (quien: string) => {
    const { amenazas, amenazas_de_otros } = await leer(quien);
    return [amenazas.length, amenazas_de_otros];
  };
  assert.deepEqual(await ven('auxiliar'), [1, 1]);
  assert.deepEqual(await ven('socio'), [2, 0]);
  // Mientras nadie sea el responsable final, las ve el titular.
  assert.deepEqual(await ven('titular'), [2, 0]);

  // Quien las decide lo sabe sin ir a buscarlas.
  const esperan = async (quien: 'socio' | 'titular') =>
    (await pedir(quien, 'GET /v1/cuenta')).dicho.calidad_espera.amenazas;
  assert.deepEqual([await esperan('socio'), await esperan('titular')], [2, 0]);

  const conNorte = async () =>
    (await pedir('socio', `GET /v1/despacho/independencia?empresa=${norte}`)).dicho;
  const { abiertas, deciden, puede_decidir } = await conNorte();
  assert.deepEqual(abiertas, [
    { persona: 'p3', nombre: 'Luis Mora', cuantas: 1, clases: ['amenaza'] },
  ]);
  assert.deepEqual([deciden, puede_decidir], [['Julián Ortega'], true]);

  const decidir = {
    tipo: 'amenaza_decidir',
    id: 'a1',
    texto: 'Trabaja en otra auditoría.',
  } as const;
  assert.equal((await anotar('auxiliar', { ...decidir, decision: 'aceptable' })).codigo, 403);
  assert.equal((await anotar('socio', { ...decidir, decision: 'atendido' })).codigo, 400);
  await hecho('socio', { ...decidir, decision: 'salvaguarda' });
  assert.match((await anotar('socio', { ...decidir, decision: 'no_seguir' })).no!, /Ya la decidió/);
  assert.deepEqual([(await conNorte()).abiertas, await esperan('socio')], [[], 1]);
});

test('el año es el de México, y lo que no salió limpio lo sabe todo el despacho', async () => {
  // Las once de la noche del 31 de diciembre en la Ciudad de México.
  const { anotar, hecho, leer, pedir, pasan } = await crear('2027-01-01T05:00:00Z');
  const confirmada = await hecho('auxiliar', { tipo: 'independencia', anio: '2026' });
  assert.equal(confirmada.independencia.mia, '2027-01-01T05:00:00.000Z');
  const evaluar = {
    tipo: 'evaluacion',
    conclusion: 'b',
    anio: '2026',
    fundamento: CONCLUSION,
    acciones: 'Se contrata a otra persona.',
  } as const;
  assert.match((await anotar('titular', { ...evaluar, acciones: null })).no!, /párrafo 55/);
  const { evaluaciones, borrador } = await hecho('titular', evaluar);
  assert.deepEqual([evaluaciones[0]!.propuesta, borrador.propuesta], [null, null]);
  const aviso = async () => (await pedir('auxiliar', 'GET /v1/cuenta')).dicho.calidad_espera;
  const { evaluacion: deDiciembre } = await aviso();
  assert.equal(deDiciembre.conclusion, 'b');
  pasan(1);
  assert.deepEqual(await aviso(), {
    anio: '2027',
    independencia: true,
    inspecciones: 0,
    amenazas: 0,
    evaluacion: deDiciembre,
  });
  assert.match(
    (await anotar('auxiliar', { tipo: 'independencia', anio: '2026' })).no!,
    /Ya es 2027/,
  );
  const enEnero = await leer('auxiliar');
  assert.equal(enEnero.independencia.mia, null);
  assert.deepEqual(
    enEnero.independencia.anteriores!.map(una => [una.anio, una.personas.map(p => p.nombre)]),
    [['2026', ['Luis Mora']]],
  );

  // El año que acaba de pasar se concluye hasta que se concluya éste, y se avisa igual.
  assert.equal(enEnero.anterior?.anio, '2026');
  assert.match(enEnero.anterior!.borrador.parrafos.join(), /1 de 4 personas confirmaron/);
  const deDosAntes = await anotar('titular', { ...evaluar, anio: '2025' });
  assert.match(deDosAntes.no!, /Ya es 2027/);
  await hecho('titular', { ...evaluar, conclusion: 'c' });
  const { evaluacion } = await aviso();
  assert.deepEqual([evaluacion.anio, evaluacion.conclusion], ['2026', 'c']);
  const otra = await hecho('titular', { ...evaluar, anio: '2027' });
  assert.equal(otra.anterior, undefined);
  assert.match(
    (await anotar('titular', { ...evaluar, fundamento: `${CONCLUSION} Ya.` })).no!,
    /Ya es 2027/,
  );
});

test('el año pasado se concluye en enero aunque nadie confirmara su independencia, si ya había despacho', async () => {
  const { leer, pasan } = await crear('2026-12-20T15:00:00Z');
  assert.equal((await leer('titular')).anterior, undefined);
  pasan(20);
  assert.equal((await leer('titular')).anterior?.anio, '2026');
});

test('lo del modo tutor sólo lo ve quien responde por la calidad, y repetido cuenta una vez', async () => {
  const { hecho, leer } = await crear();
  const una = {
    fecha: '2026-10-09T17:00:00Z',
    instructivo: '500 EFECTIVO - BANCOS',
    tipo: 'norma',
  };
  const tutor = { tipo: 'tutor', respuestas: [{ ...una, resultado: 'acerto' }] } as const;
  await hecho('auxiliar', tutor);
  const otra = { ...una, instructivo: '500 EFECTIVO - CAJA', resultado: 'salto' };
  const suyo = await hecho('auxiliar', { ...tutor, respuestas: [...tutor.respuestas, otra] });
  assert.equal(suyo.capacitacion, undefined);
  const { total, personas, recientes } = (await leer('titular')).capacitacion!;
  assert.deepEqual([total, recientes.length], [2, 2]);
  assert.deepEqual(personas, [
    {
      id: 'p3',
      nombre: 'Luis Mora',
      acerto: 1,
      fallo: 0,
      salto: 1,
      ultima: '2026-10-09T17:00:00.000Z',
    },
  ]);
});
