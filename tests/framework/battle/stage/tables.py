"""Writes the designers' tables into a folder, as their editor would."""
import pathlib
import sys

TABLES = {
    "Hero": ["{name}heroID,heroType,modelID,heroSkillId,名字", "{type}int,int,text,text,text", "1,1,10#99,100#404,赵云", "2,0,,,路人"],
    "Modul": ["{name}modelID,modelPathLOD,modelPath,summonID", "10,,,", "10,,模型/赵云,11", "11,模型/马,horse,"],
    "HeroSkill": ["{name}heroSkillID,Lv,effectGroup,paramGroup", "100,1,1#3#2,101;x;5001#2", "100,2,1#1,101", "100,3,1#1,103;104"],
    "Skill": ["{name}nSkillID,Multistage,nSkillRepeatCnt,strPath", "101,,2,刺.playable", "102,3,,挑.playable", "103,two,,x.playable",
              "104,,,art/skill/common/common_wubiaoxian.playable"],
    "Buff": ["{name}unBuffID,effectParam,unEndAddBuffID", "5001,,5002", "5002,7,5001"],
    "Effect": ["{name}nEffectID,strParam,strParam,strParam,strParam", "7,1,10000,10000,102"],
}
for name, lines in TABLES.items():
    pathlib.Path(sys.argv[1], name + ".csv").write_bytes("\r\n".join(lines).encode("gb2312"))
print("written", flush=True)
