// Sets this process to Beijing time, wherever it runs. Import this file before all modules that work with dates.
process.env.TZ = 'Asia/Shanghai'
