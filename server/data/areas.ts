type Districts = Record<string, string>

/** Provinces with their cities. Each city has its districts in one text, which can be empty. */
const regions: Record<string, Districts> = {
  北京市: { 北京市: '东城区 西城区 朝阳区 海淀区 丰台区 通州区' },
  上海市: { 上海市: '黄浦区 徐汇区 静安区 浦东新区 闵行区' },
  江苏省: {
    南京市: '玄武区 秦淮区 鼓楼区 江宁区',
    苏州市: '姑苏区 吴中区 昆山市 常熟市',
    无锡市: '梁溪区 滨湖区 江阴市',
  },
  浙江省: { 杭州市: '上城区 西湖区 滨江区 余杭区', 宁波市: '海曙区 鄞州区 慈溪市' },
  河南省: { 郑州市: '金水区 二七区 中原区', 洛阳市: '洛龙区 涧西区 偃师区' },
  广东省: {
    广州市: '天河区 越秀区 番禺区',
    深圳市: '福田区 南山区 宝安区 龙岗区',
    佛山市: '禅城区 顺德区',
    东莞市: '',
  },
  四川省: { 成都市: '锦江区 武侯区 青羊区 双流区', 绵阳市: '涪城区 游仙区 江油市' },
}

export const areas = Object.entries(regions).map(([label, cities]) => ({
  label,
  children: Object.entries(cities).map(([label, districts]) => ({
    label,
    children: districts ? districts.split(' ').map(label => ({ label })) : undefined,
  })),
}))
