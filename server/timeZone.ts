// Days, months and hours are those of Beijing, wherever this server runs. Imported before anything that reckons them.
process.env.TZ = 'Asia/Shanghai'
