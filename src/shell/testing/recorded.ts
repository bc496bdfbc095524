import type { Browser } from "playwright-core";
import { openRecorded, type Answers, type RecordedPage } from "../../common/testing/recorded.ts";

const LOGIN = { message: "", notice: "", kickedOut: false };

export const openLogin = (browser: Browser, state: object, answers: Answers = {}): Promise<RecordedPage> =>
  openRecorded(
    browser,
    "shell/page/login.html",
    {
      state: { ...LOGIN, ...state },
      captcha: { captchaId: "c1", question: "17 + 5 = ?" },
      forgotPassword: { message: "如果账户存在，找回密码邮件已发送到绑定邮箱，请查收。" },
      ...answers,
    },
    { width: 470, height: 650 },
  );
